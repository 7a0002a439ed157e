namespace Engine;

/// <summary>A content file that is used as plain text.</summary>
public sealed record TextAsset(string Text) : IAsset<TextAsset>
{
    public static TextAsset Read(AssetFile file) => new(file.Text);
}
