using DefProto;

namespace Client;

/// <summary>Base class for the windows at the end of a level, in which players choose whether to play on.</summary>
public abstract class UITankResult : UIPopWindow
{
    private protected SCTankBattleInfoPush? gameData;
    private protected SubGameTankBattle? subGame;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        gameData = arg as SCTankBattleInfoPush;
        subGame = SubGameManager.CheckNull() ? null : SubGameManager.Instance.GetCurrentSubGame<SubGameTankBattle>();
        // Only spectators can close the window without choosing. Players must decide whether to play on.
        BtnClose?.Object.IsActive = subGame is { IsSpector: true };
    }

    public virtual void OnClickBack() => SendChoice(false);

    public virtual void OnClickNext() => SendChoice(true);

    private void SendChoice(bool playsOn)
    {
        GameService.Instance.TankBattleBackOrNext(playsOn);
        subGame?.WaittingNext(true);
        Close();
    }
}
