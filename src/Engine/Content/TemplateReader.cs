/*
 * Builds a tree of scene objects, belonging to no world, from a parsed content file. ReadObject
 * calls itself for nested objects: it expands the element's part, reads components and children,
 * and then applies the object's own attributes. Plain values are written at once, while references
 * and checks for required settings wait in a shared list that Read runs when the tree is complete.
 * Faulty elements and attributes are reported and skipped, but too deep nesting throws. Each
 * reader serves one file.
 */
using System.Collections;
using System.Numerics;

namespace Engine;

/// <summary>Reads the objects of a template from XML.</summary>
/// <remarks>Capitalised elements are the components of the object around them. All other elements are objects: "object" creates a new one,
/// "use" inserts another template, and any other name, such as "button", inserts the <see cref="Part"/> with this name.</remarks>
internal sealed class TemplateReader
{
    /// <summary>The maximum nesting depth of objects. A deeper template probably contains itself.</summary>
    private const int MaxDepth = 60;

    private readonly AssetFile file;
    /// <summary>
    /// Runs in the order of adding. An object's references are queued before its check for required
    /// settings, so the check sees them resolved.
    /// </summary>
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
        // Sixty nested levels pass and the next one throws, which ends the whole read. This stops
        // a template that contains itself as a child, since each level would expand it again.
        if (++depth > MaxDepth) throw new InvalidDataException($"\"{element.Name}\" has no end.");
        var full = Part.Expand(element, file);
        // A provisional name: a "button" element without a name becomes "button", unless the
        // expanded part brings a "name" attribute, which is applied below.
        var made = new SceneObject(element["name"] ?? element.Name, (World?)null);
        parent?.AddWithoutHooks(made);
        foreach (var child in full.Children)
        {
            if (char.IsUpper(child.Name[0])) ReadComponent(child, made);
            else ReadObject(child, made);
        }
        // Attributes come after the components, because an attribute can set a component's setting
        // and needs that component to exist. They also override values from the component's own
        // element.
        foreach (var attribute in full.Attributes) ApplyAttribute(made, attribute);
        // Passes the element as written in the template, not the expanded one, so that the report
        // points to where the part is used.
        later.Add(() => CheckRequiredSettings(made, element));
        depth--;
        return made;
    }

    private void ReadComponent(ContentNode element, SceneObject owner)
    {
        // Unknown component names also end up here, so they are kept as text and not reported in
        // this mode. Groups inside the element are not kept.
        if (file.Assets.IsCollisionOnly && !IsCollisionComponent(element.Name))
        {
            var note = (OmittedComponent)owner.AddWithoutHooks(ComponentType.GetFor(typeof(OmittedComponent)));
            note.Kind = element.Name;
            foreach (var attribute in element.Attributes) note.SettingTexts[attribute.Name] = attribute.Value;
            return;
        }
        if (!ComponentType.TryFind(element.Name, out var type))
        {
            file.ReportError(element, $"there is no component {element.Name}.");
            return;
        }
        // If the object already has this component from a part, only change its settings.
        var component = owner.Components.FirstOrDefault(existing => existing.Type == type) ?? owner.AddWithoutHooks(type);
        // WriteSetting records settings only if this list exists, so it must be set before any are
        // read. An existing list is kept, because it holds what the part has set.
        component.TemplateSettings ??= [];
        foreach (var attribute in element.Attributes)
        {
            // Only the exact text "false" disables a component; any other value enables it.
            if (attribute.Name == "enabled") component.Enabled = attribute.Value != "false";
            else if (type.Settings.TryGetValue(attribute.Name, out var setting)) ReadSetting(component, setting, attribute, owner);
            else file.ReportError(attribute, $"{type.Name} has no such setting.");
        }
        foreach (var group in element.Children) ReadGroup(component, type.Settings, group, owner);
    }

    /// <summary>Returns whether a component affects where players can stand or walk.</summary>
    private static bool IsCollisionComponent(string name) =>
        ComponentType.TryFind(name, out var found) && found.Type is var type
            && (type.IsSubclassOf(typeof(Collider)) || type == typeof(Body) || type == typeof(NavArea));

    /// <summary>Reads a group of settings from an element inside a component's element.</summary>
    private void ReadGroup(
        object componentOrGroup, IReadOnlyDictionary<string, Setting> settings, ContentNode element, SceneObject sceneObject)
    {
        if (!settings.TryGetValue(element.Name, out var setting) || GetGroupType(setting.Type) is not { } type)
        {
            file.ReportError(element, $"{componentOrGroup.GetType().Name} has no group of settings \"{element.Name}\".");
            return;
        }
        // A group starts from its default values, so a single group in a template replaces the one
        // from its part instead of merging with it.
        var group = Activator.CreateInstance(type)!;
        var own = Setting.FindSettings(type).ToDictionary(s => s.Name, StringComparer.OrdinalIgnoreCase);
        foreach (var attribute in element.Attributes)
        {
            if (own.TryGetValue(attribute.Name, out var field)) ReadSetting(group, field, attribute, sceneObject);
            else file.ReportError(attribute, $"{type.Name} has no such setting.");
        }
        foreach (var inner in element.Children) ReadGroup(group, own, inner, sceneObject);
        WriteSetting(componentOrGroup, setting, setting.Type == type ? group : AppendToList(setting, componentOrGroup, group));
    }

    private static Type? GetGroupType(Type settingType) =>
        (ListType.GetItemType(settingType) ?? settingType) is var group && group.IsSubclassOf(typeof(SettingGroup)) ? group : null;

    /// <summary>
    /// Builds a new collection from the old items and the new one, which also works for arrays and
    /// for a setting that is still null. Items from a part or from the component's defaults stay in
    /// front.
    /// </summary>
    private static IList AppendToList(Setting setting, object componentOrGroup, object item) =>
        ListType.Create(setting.Type, [.. ((IList?)setting.Get(componentOrGroup))?.Cast<object?>() ?? [], item]);

    private void ApplyAttribute(SceneObject newObject, ContentAttribute attribute)
    {
        switch (attribute.Name)
        {
            case "name": newObject.Name = attribute.Value; return;
            case "tag": newObject.Tag = attribute.Value; return;
            case "layer": newObject.Layer = Layer.GetOrCreate(attribute.Value); return;
            case "active": newObject.IsActive = attribute.Value != "false"; return;
            case "survives": newObject.SurvivesScenes = attribute.Value != "false"; return;
            case "pos": newObject.Transform.LocalPosition = Vector(Vector3.Zero); return;
            case "angles": newObject.Transform.LocalAngles = Vector(Vector3.Zero); return;
            case "scale": newObject.Transform.LocalScale = Vector(Vector3.One); return;
        }
        // The first component with a matching setting takes the attribute, and later ones are not
        // changed. The names handled above never get here.
        foreach (var component in newObject.Components)
        {
            if (!component.Type.Settings.TryGetValue(attribute.Name, out var setting)) continue;
            ReadSetting(component, setting, attribute, newObject);
            return;
        }
        if (file.Assets.IsCollisionOnly)
        {
            // The omitted components' settings are unknown, so each note gets the attribute.
            // Without a note, it is dropped silently.
            foreach (var note in newObject.Components.OfType<OmittedComponent>()) note.SettingTexts[attribute.Name] = attribute.Value;
            return;
        }
        file.ReportError(attribute, $"neither an object nor a component on \"{newObject.Name}\" has such a setting.");

        Vector3 Vector(Vector3 fallback) => attribute.TryRead<Vector3>(file, out var value) ? value : fallback;
    }

    private void ReadSetting(object componentOrGroup, Setting setting, ContentAttribute attribute, SceneObject sceneObject)
    {
        // A reference is only queued here, with its object as the start of the search. If it can't
        // be resolved, the setting keeps its earlier value.
        if (References.CanResolve(setting.Type))
        {
            later.Add(() =>
            {
                if (References.TryResolve(attribute.Value, setting.Type, sceneObject, out var value, out var fault))
                    WriteSetting(componentOrGroup, setting, value);
                else file.ReportError(attribute, fault);
            });
        }
        else if (attribute.TryRead(file, setting.Type, out var value))
        {
            WriteSetting(componentOrGroup, setting, value);
        }
    }

    private static void WriteSetting(object componentOrGroup, Setting setting, object? value)
    {
        setting.Set(componentOrGroup, value);
        // Lists each setting once, even if the template overrides its part. Groups have no such
        // list; the component records the setting that holds the group.
        if (componentOrGroup is Component { TemplateSettings: { } written } && !written.Contains(setting)) written.Add(setting);
    }

    private void CheckRequiredSettings(SceneObject newObject, ContentNode element)
    {
        // A required reference that failed to resolve is still null if nothing else set it, so it
        // is reported here in addition to its own fault.
        foreach (var component in newObject.Components)
            foreach (var setting in component.Type.Settings.Values)
                if (setting.IsReference && setting.Get(component) is null && setting.IsRequired)
                    file.ReportError(element, $"{component.Type.Name} on \"{newObject.Name}\" needs its \"{setting.Name}\".");
    }
}
