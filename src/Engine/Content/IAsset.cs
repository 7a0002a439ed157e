namespace Engine;

/// <summary>Something that is loaded from a content file. It never changes after loading, so several worlds can share it.</summary>
public interface IAsset<TSelf> where TSelf : class, IAsset<TSelf>
{
    /// <summary>Reads an asset from its file. Faulty parts are reported, and left out if possible.</summary>
    static abstract TSelf? Read(AssetFile file);
}
