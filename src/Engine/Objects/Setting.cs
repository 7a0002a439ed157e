using System.Reflection;

namespace Engine;

/// <summary>
/// A public field or property that templates can set. Values are written without running the property's setter, so that loading and copying
/// raise no events.
/// </summary>
public sealed class Setting
{
    private readonly MemberInfo member;

    private Setting(MemberInfo member, FieldInfo field)
    {
        this.member = member;
        Name = member.Name;
        Field = field;
    }

    public string Name { get; }

    public Type Type => Field.FieldType;

    /// <summary>Whether the value is an object or a component.</summary>
    public bool IsReference => Type == typeof(SceneObject) || Type.IsSubclassOf(typeof(Component));

    /// <summary>Whether the value is an object or a component that must not be null. Reading this property is slow.</summary>
    public bool IsRequired => IsReference && new NullabilityInfoContext() is var context
        && (member is PropertyInfo property ? context.Create(property) : context.Create(Field)).ReadState == NullabilityState.NotNull;

    internal FieldInfo Field { get; }

    /// <summary>Returns the setting's value.</summary>
    /// <param name="owner">The component or <see cref="SettingGroup"/> that has the setting.</param>
    public object? Get(object owner) => Field.GetValue(owner);

    /// <summary>Changes the setting's value, without running the property's setter.</summary>
    /// <param name="owner">The component or <see cref="SettingGroup"/> that has the setting.</param>
    public void Set(object owner, object? value) => Field.SetValue(owner, value);

    internal static IEnumerable<Setting> FindSettings(Type ownerType)
    {
        const BindingFlags Own = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
        for (var at = ownerType; at is not null && at != typeof(Component) && at != typeof(SettingGroup); at = at.BaseType)
        {
            foreach (var field in at.GetFields(Own))
                if (field is { IsPublic: true, IsInitOnly: false } && !field.IsDefined(typeof(NotASettingAttribute)))
                    yield return new Setting(field, field);

            foreach (var property in at.GetProperties(Own))
            {
                // Skip properties without a value of their own, such as those that only change another property.
                if (property.GetMethod is not { IsPublic: true } || property.SetMethod is not { IsPublic: true }) continue;
                if (property.IsDefined(typeof(NotASettingAttribute))) continue;
                if (at.GetField($"<{property.Name}>k__BackingField", Own) is not { } storage) continue;
                yield return new Setting(property, storage);
            }
        }
    }
}
