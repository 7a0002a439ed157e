using System.Text.RegularExpressions;

namespace Engine;

/// <summary>A reusable group of objects for templates, such as a button.</summary>
/// <remarks>The attributes of the "part" element are parameters with their default values. In the part, "{text}" stands for the parameter
/// "text".</remarks>
internal sealed partial class Part : IAsset<Part>
{
    private readonly ContentNode body;
    private readonly List<ContentAttribute> parameters;

    private Part(ContentNode body, List<ContentAttribute> parameters)
    {
        this.body = body;
        this.parameters = parameters;
    }

    public static Part? Read(AssetFile file)
    {
        if (ContentNode.Parse(file) is not { } root) return null;
        if (root.Name != "part") return new Part(root, []);
        if (root.Children.Count == 1) return new Part(root.Children[0], root.Attributes);
        file.ReportError(root, "a part holds exactly one object.");
        return null;
    }

    /// <summary>
    /// Replaces an element with the part or template on which it is based. Parts are in "Assets/Theme/Parts", or in a "Parts" folder next
    /// to the template.
    /// </summary>
    public static ContentNode Expand(ContentNode element, AssetFile file, int depth = 0)
    {
        if (element.Name == "object") return element;
        var path = element.Name == "use" ? element["template"] ?? "" : $"Assets/Theme/Parts/{element.Name}";
        var part = depth < 16 ? file.Assets.Find<Part>(path) ?? FindNearbyPart(element, file.Assets) : null;
        if (part is null)
        {
            file.ReportError(
                element, depth < 16 ? $"there is nothing to build \"{element.Name}\" on at \"{path}\"." : $"\"{path}\" builds on itself.");
            return new ContentNode("object", element.File, element.Line);
        }
        return part.Instantiate(element, file, depth);
    }

    private static Part? FindNearbyPart(ContentNode element, Assets assets)
    {
        var folder = element.File[..Math.Max(element.File.LastIndexOf('/'), 0)];
        return assets.Find<Part>(
            folder.EndsWith("/Parts", StringComparison.Ordinal) ? $"{folder}/{element.Name}" : $"{folder}/Parts/{element.Name}");
    }

    private ContentNode Instantiate(ContentNode templateElement, AssetFile file, int depth)
    {
        var values = parameters.ToDictionary(parameter => parameter.Name, parameter => parameter.Value);
        foreach (var attribute in templateElement.Attributes)
            if (values.ContainsKey(attribute.Name)) values[attribute.Name] = attribute.Value;

        var hasPlacedChildren = false;
        var filled = Expand(ReplaceParameters(body, values, templateElement, ref hasPlacedChildren), file, depth + 1);
        foreach (var attribute in templateElement.Attributes)
            if (!values.ContainsKey(attribute.Name) && attribute.Name != "template") filled.SetAttribute(attribute);
        // Objects inside the element replace the part's "children" element if there is one. Components always belong to the part's
        // outermost object.
        filled.Children.AddRange(hasPlacedChildren ? templateElement.Children.Where(IsComponent) : templateElement.Children);
        return filled;
    }

    private static bool IsComponent(ContentNode node) => char.IsUpper(node.Name[0]);

    private static ContentNode ReplaceParameters(
        ContentNode partNode, Dictionary<string, string> parameterValues, ContentNode templateElement, ref bool hasPlacedChildren)
    {
        var filled = new ContentNode(partNode.Name, partNode.File, partNode.Line);
        foreach (var attribute in partNode.Attributes)
        {
            var text = attribute.Value.Contains('{')
                ? ParameterPattern()
                    .Replace(attribute.Value, match => parameterValues.GetValueOrDefault(match.Groups[1].Value, match.Value))
                : attribute.Value;
            // Leave out attributes with an empty parameter, so that the component keeps its default value.
            if (text.Length > 0 || attribute.Value.Length == 0) filled.Attributes.Add(attribute with { Value = text });
        }
        foreach (var child in partNode.Children)
        {
            if (child.Name == "children")
            {
                filled.Children.AddRange(templateElement.Children.Where(inner => !IsComponent(inner)));
                hasPlacedChildren = true;
            }
            else
            {
                filled.Children.Add(ReplaceParameters(child, parameterValues, templateElement, ref hasPlacedChildren));
            }
        }
        return filled;
    }

    [GeneratedRegex(@"\{(\w+)\}")]
    private static partial Regex ParameterPattern();
}
