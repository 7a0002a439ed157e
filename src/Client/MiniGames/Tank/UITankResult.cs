using DefProto;

namespace Client;

/// <summary>A window at the end of a level, in which the player chooses whether to play on.</summary>
public abstract class UITankResult : UIPopWindow
{
    private protected SCTankBattleInfoPush? gameData;
    private protected SubGameTankBattle? subGame;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        gameData = arg as SCTankBattleInfoPush;
        subGame = SubGameManager.CheckNull() ? null : SubGameManager.Instance.GetCurrentSubGame<SubGameTankBattle>();
        // Players leave by their choice; who watches has none, and need not wait for theirs.
        BtnClose?.Object.IsActive = subGame is { IsSpector: true };
    }

    public virtual void OnClickBack() => Choose(false);

    public virtual void OnClickNext() => Choose(true);

    private void Choose(bool next)
    {
        GameService.Instance.TankBattleBackOrNext(next);
        subGame?.WaittingNext(true);
        Close();
    }
}
