namespace Engine;

/// <summary>An asset that can be stored as ready-made data, which loads faster than the XML that describes the asset.</summary>
public interface IPackable
{
    byte[] Pack();
}
