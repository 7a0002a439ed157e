namespace Client;

/// <summary>The boss of the fish arena, a large and dangerous fish that the AI controls.</summary>
public sealed class FishBoss : FishAI
{
    public override float basicSize => 10;
}
