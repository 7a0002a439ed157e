using CardCell = DefProto.Scratch.Types.CardCell;

namespace Client;

/// <summary>Base class for the covered cells of a scratch ticket.</summary>
public abstract class ScratchCellBase : Component
{
    private bool hasShowReward;
    private Func<bool>? condition;

    public bool ScratchOver { get; private set; }

    public EraseMask eraseMask { get; private set; } = null!;

    [NotASetting]
    public CardCell? CellData { get; private set; }

    public long ID => CellData?.Uuid ?? 0;

    /// <summary>Whether the cell is uncovered.</summary>
    public bool IsSeen => ScratchOver || CellData?.IsOpen == true;

    private UIRankScratchTicketBase Host { get; set; } = null!;

    /// <param name="wins">Checks whether the cell wins. Null for cells that can't win.</param>
    public void SetData(UIRankScratchTicketBase host, CardCell cell, Func<bool>? wins = null)
    {
        (Host, CellData, condition) = (host, cell, wins);
        Object.IsActive = true;
        eraseMask = Object.GetBelow<EraseMask>(inactiveToo: true)!;
        eraseMask.DrawPointCb = (x, y) => Host.OnScratch(ID, x, y);
        eraseMask.CompleteCb = Finish;
        eraseMask.Init(cell.IsOpen);
        Show(cell);
        host.RegisterCell(this);
    }

    /// <summary>Removes the rest of the cover.</summary>
    public void RemoveCover()
    {
        if (IsSeen) return;
        eraseMask.Init(isUncovered: true);
        Finish();
    }

    /// <summary>Draws a red circle around the cell if it wins and is uncovered.</summary>
    public void CheckGainRewardState()
    {
        if (hasShowReward || !IsSeen || condition?.Invoke() != true) return;
        hasShowReward = true;
        if (ResourceManager.Instance.LoadSceneObject(UIDef.UIRankRedCircle) is not { } circle) return;
        circle.SetParent(Host.EffectRoot);
        var own = Get<UIRect>()!;
        circle.Get<UIRect>()!.Offset = Host.EffectRoot.Get<UIRect>()!.FromSurface(own.ToSurface(own.Corner + own.Actual / 2));
    }

    protected abstract void Show(CardCell cell);

    private void Finish()
    {
        ScratchOver = true;
        Host.OnCellScratchOver(ID);
    }
}
