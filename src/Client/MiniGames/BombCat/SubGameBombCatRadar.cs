namespace Client;

/// <summary>Somebody looks for the next bomb; only they read where it is.</summary>
public sealed class SubGameBombCatRadar : SubGameBombCatNotice
{
    private const float SearchTime = 1;

    public Text _PosText;

    /// <summary>What the others go on reading.</summary>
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

    /// <param name="Pos">Counted from 1.</param>
    public sealed record BombCatRadarData(int Pos, bool IsSelf);
}
