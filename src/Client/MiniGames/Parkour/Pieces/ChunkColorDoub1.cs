namespace Client;

/// <summary>The second of two platforms that appear and disappear alternately. It follows one step behind the first.</summary>
public sealed class ChunkColorDoub1 : ChunkColorDoub
{
    protected override bool IsOdd => false;

    protected override void OnStart()
    {
        base.OnStart();
        SetSolid(false);
    }
}
