/*
 * Copies the animated fields of the mask scripts into shader properties at each fixed step, then
 * marks the picture's material dirty. Tables pair a property name with the members sent under it,
 * and a scaled class sends its base's table plus its own. A new animated field therefore needs a
 * table row to reach the shader, besides its place in DESCRIBE.
 */
#include "presentation/effects/alpha_masks.h"

#include "base/type.h"
#include "presentation/shader_fields.h"

using presentation::SendFields, presentation::ShaderField;

namespace {

using Mask = EffectScript_UIImageAlphaMask;
using ScaledMask = EffectScript_UIImageScaleAlphaMask;
using RawMask = EffectScript_UIRawImageAlphaMask;
using ScaledRawMask = EffectScript_UIRawImageScaleAlphaMask;

const ShaderField<Mask> kMask[] = {{"_MaskTex_ST", &Mask::Tiling, &Mask::Offset},
                                   {"_Rotation", &Mask::Rotation}};
const ShaderField<ScaledMask> kScale[] = {{"_MaskScale", &ScaledMask::Scale}};
const ShaderField<RawMask> kRawMask[] = {{"_MainTex_ST", &RawMask::Main_Tiling, &RawMask::Main_Offset},
                                         {"_Main_Rotation", &RawMask::Main_Rotation},
                                         {"_MaskTex_ST", &RawMask::Mask_Tiling, &RawMask::Mask_Offset},
                                         {"_Mask_Rotation", &RawMask::Mask_Rotation}};
const ShaderField<ScaledRawMask> kRawScales[] = {{"_Main_Scale", &ScaledRawMask::Main_Scale},
                                                 {"_Mask_Scale", &ScaledRawMask::Mask_Scale}};

}  // namespace

// A picture without a material of its own is left alone: the default one draws the whole UI.

void Mask::OnFixedStep() {
  if (!image || !image->material) return;
  SendFields(*this, kMask, *image->MaterialForRendering());
  image->SetMaterialDirty();
}

void ScaledMask::OnCreate() {
  // The base finds the image, so it must run first. Without an image _targetMaterial stays null
  // and OnFixedStep does nothing.
  Mask::OnCreate();
  if (image) _targetMaterial = image->material;  // not the copy that a mask makes anew at each change
}

void ScaledMask::OnFixedStep() {
  if (!image || !_targetMaterial) return;
  // Doesn't call the base's step, which would write to the material used for rendering instead of
  // the one kept at creation.
  SendFields(*this, kMask, *_targetMaterial);
  SendFields(*this, kScale, *_targetMaterial);
  image->SetMaterialDirty();
}

void RawMask::OnFixedStep() {
  if (!image || !image->material) return;
  SendFields(*this, kRawMask, *image->MaterialForRendering());
  image->SetMaterialDirty();
}

void ScaledRawMask::OnFixedStep() {
  RawMask::OnFixedStep();
  // The base may have returned early, so its test is repeated before the material is used.
  if (image && image->material) SendFields(*this, kRawScales, *image->MaterialForRendering());
}

DESCRIBE(Mask, platform::Component) { FIELDS(Tiling, Offset, Rotation); }
DESCRIBE(ScaledMask, Mask) { FIELDS(Scale); }
DESCRIBE(RawMask, platform::Component) {
  FIELDS(Main_Tiling, Main_Offset, Main_Rotation, Mask_Tiling, Mask_Offset, Mask_Rotation);
}
DESCRIBE(ScaledRawMask, RawMask) { FIELDS(Main_Scale, Mask_Scale); }
