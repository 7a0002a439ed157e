namespace Client;

/// <summary>Marks the class of a mini-game with the game's id. Whatever is marked can be chosen in the park.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class MiniGameAttribute(SubGameType game) : Attribute
{
    public SubGameType Game => game;
}
