#pragma once
#include "Scripting/LuaArguments.h"
#include "Scripting/LuaState.h"
#include <functional>

// Makes script functions of lambdas and member functions, by the types of their parameters. LuaClass.h lists those.
namespace PLOQ {
// A boolean parameter that is true when it is left out, as in control:SetVisible().
struct TrueByDefault {
    bool value;
    operator bool() const { return value; }
};

// The first parameter of a class's Create: the table that is to get the new object.
struct NewInstance : LuaObject {};

// How a parameter of type T is read. `Held` lives during the call, and `Pass` makes the parameter of it.
template <class T> struct LuaParameter {
    using Held = std::remove_cvref_t<T>;
    static Held& Pass(Held& held) { return held; }

    static Held Read(LuaArguments& arguments, int& next) {
        const int index = next++;
        if constexpr (std::same_as<Held, bool>)
            return arguments.GetBoolean(index);
        else if constexpr (std::same_as<Held, TrueByDefault>)
            return {!arguments.IsGiven(index) || arguments.GetBoolean(index)};
        else if constexpr (std::same_as<Held, double>)
            return arguments.GetNumber(index);
        else if constexpr (std::same_as<Held, float>)
            return arguments.GetFloat(index);
        else if constexpr (std::is_integral_v<Held>)
            return static_cast<Held>(arguments.GetInteger(index));
        else if constexpr (std::same_as<Held, String>)
            return arguments.GetText(index);
        else if constexpr (std::same_as<Held, AString>)
            return arguments.GetBytes(index);
        else if constexpr (std::same_as<Held, NewInstance>)
            return {arguments.GetNewInstance(index)};
        else {
            static_assert(std::same_as<Held, LuaObject>, "Scripts can't pass a parameter of this type");
            return arguments.GetValue(index);
        }
    }
};

template <class T> struct LuaParameter<std::optional<T>> {
    using Held = std::optional<T>;
    static Held& Pass(Held& held) { return held; }
    static Held Read(LuaArguments& arguments, int& next) {
        if (arguments.IsGiven(next))
            return LuaParameter<T>::Read(arguments, next);
        ++next;
        return std::nullopt;
    }
};

template <std::derived_from<Object> T> struct LuaParameter<T&> {
    using Held = RefPointer<std::remove_const_t<T>>;
    static T& Pass(Held& held) { return *held; }
    static Held Read(LuaArguments& arguments, int& next) { return arguments.GetObject<std::remove_const_t<T>>(next++); }
};

template <std::derived_from<Object> T> struct LuaParameter<T*> {
    using Held = RefPointer<std::remove_const_t<T>>;
    static T* Pass(Held& held) { return held.Get(); }
    static Held Read(LuaArguments& arguments, int& next) {
        const int index = next++;
        return arguments.IsGiven(index) ? arguments.GetObject<std::remove_const_t<T>>(index) : nullptr;
    }
};

template <> struct LuaParameter<LuaArguments&> {
    using Held = LuaArguments*;
    static LuaArguments& Pass(Held held) { return *held; }
    static Held Read(LuaArguments& arguments, int&) { return &arguments; }
};

template <> struct LuaParameter<LuaState&> {
    using Held = LuaState*;
    static LuaState& Pass(Held held) { return *held; }
    static Held Read(LuaArguments& arguments, int&) { return &arguments.GetState(); }
};

// GCC 12 takes the text of an empty std::optional<String> in a tuple for used.
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wmaybe-uninitialized"
template <class Function, class Result, class... Parameters> class TypedFunction final : public NativeFunction {
public:
    explicit TypedFunction(Function called) : function(std::move(called)) {}

    int Call(LuaArguments& arguments) override {
        [[maybe_unused]] int next = 1;
        // Braces read from left to right.
        std::tuple<typename LuaParameter<Parameters>::Held...> held{LuaParameter<Parameters>::Read(arguments, next)...};
        const auto call = [this](auto&... values) -> Result {
            return std::invoke(function, LuaParameter<Parameters>::Pass(values)...);
        };
        if constexpr (std::is_void_v<Result>) {
            std::apply(call, held);
            return 0;
        } else
            return PushValue(arguments.GetEngine(), std::apply(call, held));
    }

private:
    Function function;
};
#pragma GCC diagnostic pop

template <class F, class R, class... P> TypedFunction<F, R, P...> TypeOfFunction(R (*)(P...));
template <class F, class R, class C, class... P> TypedFunction<F, R, C&, P...> TypeOfFunction(R (C::*)(P...));
template <class F, class R, class C, class... P> TypedFunction<F, R, C&, P...> TypeOfFunction(R (C::*)(P...) const);
template <class F, class R, class C, class... P> TypedFunction<F, R, P...> TypeOfLambda(R (C::*)(P...) const);

template <class Function> LuaObject MakeFunction(LuaState& state, Function function) {
    if constexpr (std::is_class_v<Function>) {
        using Typed = decltype(TypeOfLambda<Function>(&Function::operator()));
        return state.MakeFunction(std::unique_ptr<NativeFunction>(new Typed(std::move(function))));
    } else {
        using Typed = decltype(TypeOfFunction<Function>(function));
        return state.MakeFunction(std::unique_ptr<NativeFunction>(new Typed(function)));
    }
}
}
