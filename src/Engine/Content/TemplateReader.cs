using System.Collections;
using System.Numerics;

namespace Engine;

/// <summary>Reads the objects of a template from XML.</summary>
/// <remarks>A lower-case element is an object, and a capitalised element inside it is one of its components. An element such as "button"
/// inserts the <see cref="Part"/> with this name, and "use" inserts another template.</remarks>
internal sealed class TemplateReader
{
    /// <summary>The maximum nesting depth of objects. A deeper template probably contains itself.</summary>
    private const int MaxDepth = 60;

    private readonly AssetFile file;
    private readonly List<Action> later = [];
    private int depth;

    private TemplateReader(AssetFile file) => this.file = file;

    public static SceneObject? Read(AssetFile file)
    {
        if (ContentNode.Parse(file) is not { } root) return null;
        var reader = new TemplateReader(file);
        var made = reader.ReadObject(root, null);
        // Set references and event handlers last, because they can name objects further down in the file.
        foreach (var resolve in reader.later) resolve();
        return made;
    }

    private SceneObject ReadObject(ContentNode element, SceneObject? parent)
    {
        if (++depth > MaxDepth) throw new InvalidDataException($"\"{element.Name}\" has no end.");
        var full = Part.Expand(element, file);
        var made = new SceneObject(element["name"] ?? element.Name, (World?)null);
        parent?.AddWithoutHooks(made);
        foreach (var child in full.Children)
        {
            if (char.IsUpper(child.Name[0])) ReadComponent(child, made);
            else ReadObject(child, made);
        }
        foreach (var attribute in full.Attributes) ApplyAttribute(made, attribute);
        later.Add(() => CheckRequiredSettings(made, element));
        depth--;
        return made;
    }

    private void ReadComponent(ContentNode element, SceneObject owner)
    {
        if (file.Assets.IsCollisionOnly && !IsCollisionComponent(element.Name))
        {
            var note = (OmittedComponent)owner.AddWithoutHooks(ComponentType.Of(typeof(OmittedComponent)));
            note.Kind = element.Name;
            foreach (var attribute in element.Attributes) note.SettingTexts[attribute.Name] = attribute.Value;
            return;
        }
        if (!ComponentType.TryFind(element.Name, out var type))
        {
            file.Error(element, $"there is no component {element.Name}.");
            return;
        }
        // If the object already has this component from a part, only change its settings.
        var component = owner.Components.FirstOrDefault(existing => existing.Type == type) ?? owner.AddWithoutHooks(type);
        component.TemplateSettings ??= [];
        foreach (var attribute in element.Attributes)
        {
            if (attribute.Name == "enabled") component.Enabled = attribute.Value != "false";
            else if (type.Settings.TryGetValue(attribute.Name, out var setting)) ReadSetting(component, setting, attribute, owner);
            else file.Error(attribute, $"{type.Name} has no such setting.");
        }
        foreach (var group in element.Children) ReadGroup(component, type.Settings, group, owner);
    }

    /// <summary>Returns whether a component affects where players can stand or walk.</summary>
    private static bool IsCollisionComponent(string name) =>
        ComponentType.TryFind(name, out var found) && found.Type is var type
            && (type.IsSubclassOf(typeof(Collider)) || type == typeof(Body) || type == typeof(NavArea));

    /// <summary>Reads a group of settings from an element inside a component's element.</summary>
    private void ReadGroup(object holder, IReadOnlyDictionary<string, Setting> settings, ContentNode element, SceneObject owner)
    {
        if (!settings.TryGetValue(element.Name, out var setting) || GetGroupType(setting.Type) is not { } type)
        {
            file.Error(element, $"{holder.GetType().Name} has no group of settings \"{element.Name}\".");
            return;
        }
        var group = Activator.CreateInstance(type)!;
        var own = Setting.AllOf(type).ToDictionary(s => s.Name, StringComparer.OrdinalIgnoreCase);
        foreach (var attribute in element.Attributes)
        {
            if (own.TryGetValue(attribute.Name, out var field)) ReadSetting(group, field, attribute, owner);
            else file.Error(attribute, $"{type.Name} has no such setting.");
        }
        foreach (var inner in element.Children) ReadGroup(group, own, inner, owner);
        WriteSetting(holder, setting, setting.Type == type ? group : AppendToList(setting, holder, group));
    }

    private static Type? GetGroupType(Type type) =>
        (ListType.GetItemType(type) ?? type) is var group && group.IsSubclassOf(typeof(SettingGroup)) ? group : null;

    private static IList AppendToList(Setting setting, object holder, object item) =>
        ListType.Create(setting.Type, [.. ((IList?)setting.Get(holder))?.Cast<object?>() ?? [], item]);

    private void ApplyAttribute(SceneObject made, ContentAttribute attribute)
    {
        switch (attribute.Name)
        {
            case "name": made.Name = attribute.Value; return;
            case "tag": made.Tag = attribute.Value; return;
            case "layer": made.Layer = Layer.Named(attribute.Value); return;
            case "active": made.IsActive = attribute.Value != "false"; return;
            case "survives": made.SurvivesScenes = attribute.Value != "false"; return;
            case "pos": made.Transform.LocalPosition = Vector(Vector3.Zero); return;
            case "angles": made.Transform.LocalAngles = Vector(Vector3.Zero); return;
            case "scale": made.Transform.LocalScale = Vector(Vector3.One); return;
        }
        foreach (var component in made.Components)
        {
            if (!component.Type.Settings.TryGetValue(attribute.Name, out var setting)) continue;
            ReadSetting(component, setting, attribute, made);
            return;
        }
        if (file.Assets.IsCollisionOnly)
        {
            foreach (var note in made.Components.OfType<OmittedComponent>()) note.SettingTexts[attribute.Name] = attribute.Value;
            return;
        }
        file.Error(attribute, $"neither an object nor a component on \"{made.Name}\" has such a setting.");

        Vector3 Vector(Vector3 fallback) => attribute.TryRead<Vector3>(file, out var value) ? value : fallback;
    }

    private void ReadSetting(object holder, Setting setting, ContentAttribute attribute, SceneObject owner)
    {
        if (References.CanResolve(setting.Type))
        {
            later.Add(() =>
            {
                if (References.TryResolve(attribute.Value, setting.Type, owner, out var value, out var fault))
                    WriteSetting(holder, setting, value);
                else file.Error(attribute, fault);
            });
        }
        else if (attribute.TryRead(file, setting.Type, out var value))
        {
            WriteSetting(holder, setting, value);
        }
    }

    private static void WriteSetting(object holder, Setting setting, object? value)
    {
        setting.Set(holder, value);
        if (holder is Component { TemplateSettings: { } written } && !written.Contains(setting)) written.Add(setting);
    }

    private void CheckRequiredSettings(SceneObject made, ContentNode element)
    {
        foreach (var component in made.Components)
            foreach (var setting in component.Type.Settings.Values)
                if (setting.IsReference && setting.Get(component) is null && setting.IsRequired)
                    file.Error(element, $"{component.Type.Name} on \"{made.Name}\" needs its \"{setting.Name}\".");
    }
}
