namespace Engine;

/// <summary>Something that is loaded from a content file. It never changes after loading, so several worlds can share it.</summary>
public interface IAsset<TSelf> where TSelf : class, IAsset<TSelf>
{
    /// <summary>
    /// Reads an asset from its file. Mistakes are reported to the file, and the asset is created without the faulty parts if possible.
    /// </summary>
    static abstract TSelf? Read(AssetFile file);
}
