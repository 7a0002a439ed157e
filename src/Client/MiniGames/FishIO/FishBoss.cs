namespace Client;

/// <summary>The terror of the arena.</summary>
public sealed class FishBoss : FishAI
{
    public override float basicSize => 10;
}
