namespace Client;

/// <summary>The states of a fish that is controlled by the AI.</summary>
public enum FishAIStateType
{
    Idle = 0,
    Random = 1,
    Target = 2,
    Attack = 3,
    DefendAttack = 4,
    Escape = 5,
}
