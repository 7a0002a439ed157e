using System.Reflection;
using System.Xml;

namespace Engine;

/// <summary>An element in a content file, with its line number for error messages.</summary>
public sealed class ContentNode(string name, string file, int line)
{
    public string Name => name;

    public string File => file;

    public int Line => line;

    public List<ContentAttribute> Attributes { get; } = [];

    public List<ContentNode> Children { get; } = [];

    /// <summary>The text of an attribute, or null if the element doesn't have it.</summary>
    public string? this[string attribute]
    {
        get
        {
            foreach (var known in Attributes)
                if (known.Name == attribute) return known.Value;
            return null;
        }
    }

    /// <summary>Returns the root element of a content file. If the XML is invalid, reports an error and returns null.</summary>
    public static ContentNode? Parse(AssetFile file)
    {
        var settings = new XmlReaderSettings { IgnoreComments = true, IgnoreWhitespace = true, DtdProcessing = DtdProcessing.Prohibit };
        using var reader = XmlReader.Create(new StringReader(file.Text), settings);
        var place = (IXmlLineInfo)reader;
        var open = new Stack<ContentNode>();
        ContentNode? root = null;
        try
        {
            while (reader.Read())
            {
                if (reader.NodeType == XmlNodeType.EndElement) open.Pop();
                if (reader.NodeType != XmlNodeType.Element) continue;
                var node = new ContentNode(reader.Name, file.Path, place.LineNumber);
                var isEmpty = reader.IsEmptyElement;
                while (reader.MoveToNextAttribute())
                    node.Attributes.Add(new ContentAttribute(reader.Name, reader.Value, file.Path, place.LineNumber));
                if (open.TryPeek(out var parent)) parent.Children.Add(node);
                else root = node;
                if (!isEmpty) open.Push(node);
            }
        }
        catch (XmlException failure)
        {
            file.ReportError(failure.LineNumber, failure.Message);
            return null;
        }
        return root;
    }

    /// <summary>Returns the value of an attribute, or the fallback if the attribute is missing or invalid.</summary>
    public T Read<T>(AssetFile file, string attribute, T fallback)
    {
        foreach (var known in Attributes)
            if (known.Name == attribute) return known.TryRead<T>(file, out var value) ? value : fallback;
        return fallback;
    }

    /// <summary>
    /// Copies each attribute's value to the target's property with the same name. Unknown attributes are reported as errors.
    /// </summary>
    public T ReadAttributesInto<T>(T target, AssetFile file) where T : notnull
    {
        foreach (var attribute in Attributes)
        {
            var property = target.GetType().GetProperty(
                attribute.Name, BindingFlags.Instance | BindingFlags.Public | BindingFlags.IgnoreCase);
            if (property is null) file.ReportError(attribute, $"a {Name} has no such setting.");
            else if (attribute.TryRead(file, property.PropertyType, out var value)) property.SetValue(target, value);
        }
        return target;
    }

    /// <summary>Reports attributes that aren't in the list, because they may be misspelt.</summary>
    public void ReportUnknownAttributes(AssetFile file, params ReadOnlySpan<string> knownNames)
    {
        foreach (var attribute in Attributes)
            if (!knownNames.Contains(attribute.Name)) file.ReportError(attribute, $"a {Name} has no such setting.");
    }

    public void SetAttribute(ContentAttribute attribute)
    {
        Attributes.RemoveAll(known => known.Name == attribute.Name);
        Attributes.Add(attribute);
    }
}
