// PX_EACH(macro, a, b, c) gives macro(a) macro(b) macro(c), for up to 340 items.
#pragma once

#define PX_CAT_(a, b) a##b
#define PX_CAT(a, b) PX_CAT_(a, b)

// Four items a step; every rescan of PX_EXPAND allows one more step.
#define PX_EACH(m, ...) __VA_OPT__(PX_EXPAND(PX_EACH_1(m, __VA_ARGS__)))
#define PX_EACH_1(m, a, ...) m(a) __VA_OPT__(PX_EACH_2(m, __VA_ARGS__))
#define PX_EACH_2(m, a, ...) m(a) __VA_OPT__(PX_EACH_3(m, __VA_ARGS__))
#define PX_EACH_3(m, a, ...) m(a) __VA_OPT__(PX_EACH_4(m, __VA_ARGS__))
#define PX_EACH_4(m, a, ...) m(a) __VA_OPT__(PX_EACH_AGAIN PX_PARENTHESES(m, __VA_ARGS__))
#define PX_EACH_AGAIN() PX_EACH_1
#define PX_PARENTHESES ()

#define PX_EXPAND(...) PX_EXPAND_16(PX_EXPAND_16(PX_EXPAND_16(PX_EXPAND_16(__VA_ARGS__))))
#define PX_EXPAND_16(...) PX_EXPAND_4(PX_EXPAND_4(PX_EXPAND_4(PX_EXPAND_4(__VA_ARGS__))))
#define PX_EXPAND_4(...) PX_EXPAND_1(PX_EXPAND_1(PX_EXPAND_1(PX_EXPAND_1(__VA_ARGS__))))
#define PX_EXPAND_1(...) __VA_ARGS__
