using DefProto;

namespace Client;

/// <summary>A window at the end of a level, in which the player chooses whether to play on.</summary>
public abstract class UITankResult : UIPopWindow
{
    private protected SCTankBattleInfoPush? gameData;
    private protected SubGameTankBattle? subGame;
    private bool closed;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        gameData = arg as SCTankBattleInfoPush;
        subGame = SubGameManager.CheckNull() ? null : SubGameManager.Instance.GetCurrentSubGame<SubGameTankBattle>();
        // Players leave by their choice; who watches has none, and need not wait for theirs.
        BtnClose?.Object.IsActive = subGame is { IsSpector: true };
        EventDispatcher.Instance.AddListener<SCTankBattleInfoPush>(EventType.TankBattleNewLevel, OnNewLevel);
    }

    public virtual void OnClickBack() => Choose(false);

    public virtual void OnClickNext() => Choose(true);

    protected override void OnFrame()
    {
        if (!closed) return;
        closed = false;
        Close();
    }

    /// <summary>Who only watches has nothing to choose.</summary>
    private void OnNewLevel(SCTankBattleInfoPush? old) => closed |= subGame is { IsSpector: true };

    private void Choose(bool next)
    {
        GameService.Instance.TankBattleBackOrNext(next);
        subGame?.WaittingNext(true);
        Close();
    }
}
