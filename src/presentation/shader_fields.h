// Tables that send a component's fields to values of its shader:
//   const ShaderField<Fog> kValues[] = {{"_Density", &Fog::density},
//                                       {"_MainTex_ST", &Fog::tiling, &Fog::offset}};
//   SendFields(*this, kValues, *material);
#pragma once

#include "platform/gpu/material.h"

namespace presentation {

template <class C>
class ShaderField {
 public:
  template <class T>
  ShaderField(platform::Name name, T C::* field) : name_(name), field_(field) {}
  // For a texture's scale and offset, which are one value in the shader.
  ShaderField(platform::Name name, platform::Vec2 C::* scale, platform::Vec2 C::* offset)
      : name_(name), field_(Tiling{scale, offset}) {}

  void Send(const C& from, platform::Properties& to) const {
    std::visit([&](auto field) { to.Set(name_, Read(from, field)); }, field_);
  }

 private:
  struct Tiling {
    platform::Vec2 C::*scale, C::*offset;
  };
  static platform::Value Read(const C& from, auto field) { return from.*field; }
  static platform::Value Read(const C& from, Tiling tiling) {
    const platform::Vec2 scale = from.*tiling.scale, offset = from.*tiling.offset;
    return platform::Vec4{scale.x, scale.y, offset.x, offset.y};
  }

  platform::Name name_;
  std::variant<float C::*, platform::Color C::*, Tiling> field_;
};

template <class C, std::size_t count>
void SendFields(const std::type_identity_t<C>& from, const ShaderField<C> (&table)[count],
                platform::Properties& to) {
  for (const ShaderField<C>& field : table) field.Send(from, to);
}

}  // namespace presentation
