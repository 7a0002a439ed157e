namespace Client;

/// <summary>What a fish with a mind of its own can be about.</summary>
public enum FishAIStateType
{
    Idle = 0,
    Random = 1,
    Target = 2,
    Attack = 3,
    DefendAttack = 4,
    Escape = 5,
}
