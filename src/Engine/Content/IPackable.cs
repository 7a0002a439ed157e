namespace Engine;

/// <summary>An asset that can be kept ready-made, so that a player's machine need not make it from its text.</summary>
public interface IPackable
{
    byte[] Pack();
}
