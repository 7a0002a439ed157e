namespace Engine;

/// <summary>An asset that can also be stored in a binary format, which loads faster than XML.</summary>
public interface IPackable
{
    byte[] Pack();
}
