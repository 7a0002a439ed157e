namespace Engine;

/// <summary>Something that loads from one content file by its asset path. It never changes and may be shared by worlds.</summary>
public interface IAsset<TSelf> where TSelf : class, IAsset<TSelf>
{
    /// <summary>Reads the file; problems are reported to it, and the best that can be made of it is returned.</summary>
    static abstract TSelf? Read(AssetFile file);
}
