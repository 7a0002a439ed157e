namespace Client;

/// <summary>A notice that a player of Bomb Cat is searching the deck for a bomb. Only this player sees the result.</summary>
public sealed class SubGameBombCatRadar : SubGameBombCatNotice
{
    private const float SearchTime = 1;

    public Text _PosText;

    /// <summary>Says that the search for a bomb is still going on.</summary>
    public SceneObject search;

    private bool _IsSelf;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        if (arg is not BombCatRadarData data) return;
        _IsSelf = data.IsSelf;
        _PosText.Value = $"炸弹牌在第{data.Pos}张";
        _PosText.Object.IsActive = false;
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (!_IsSelf || World.Time.Now - StartTime <= SearchTime) return;
        _PosText.Object.IsActive = true;
        search.IsActive = false;
    }

    /// <summary>The result of the search for a bomb.</summary>
    /// <param name="Pos">The bomb's position in the deck, starting at 1.</param>
    public sealed record BombCatRadarData(int Pos, bool IsSelf);
}
