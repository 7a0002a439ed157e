namespace Client;

/// <summary>The platform of a blinking pair that comes one step later.</summary>
public sealed class ChunkColorDoub1 : ChunkColorDoub
{
    protected override bool IsOdd => false;

    protected override void OnStart()
    {
        base.OnStart();
        SetState(false);
    }
}
