namespace Engine;

/// <summary>A content file taken as text.</summary>
public sealed record TextAsset(string Text) : IAsset<TextAsset>
{
    public static TextAsset Read(AssetFile file) => new(file.Text);
}
