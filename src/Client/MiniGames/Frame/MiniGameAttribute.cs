namespace Client;

/// <summary>Marks a class as a mini-game, and holds the game's ID.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class MiniGameAttribute(SubGameType game) : Attribute
{
    public SubGameType Game => game;
}
