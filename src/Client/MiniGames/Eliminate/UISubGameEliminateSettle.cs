/*
 * Holds what the result windows of a match-three game have in common. On opening, it fills the
 * ranking from the state of the current sub-game; the buttons then send the player's choice to the
 * server or open the gift offer. Game can be null, so each use of it has to cope with that.
 */
using ModeType = DefProto.HouseGame.Types.ModeType;

namespace Client;

/// <summary>Shows the result of a match-three game with a ranking, and lets players choose whether to play again.</summary>
public abstract class UISubGameEliminateSettle : UIPopWindow
{
    public UISubGameEliminateSettlePlayerItem _PlayerItem;
    public SceneObject _AgainBtnObj;
    public SceneObject _GiftBtnObj;

    private static SubGameEliminate? Game => SubGameManager.Instance.GetCurrentSubGame<SubGameEliminate>();

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        _PlayerItem.ShowRanking(Game?.SCMatchThreeInfoData);
        // Players who were matched freely can't ask for another round here. Without a current game
        // the comparison is with null, so the button is shown.
        ShowAgainButton(Game?.SCMatchThreeInfoData?.ModeType != ModeType.Mt2V2FreeMatch);
    }

    public void OnClickNext() => GameService.Instance.OnCSMatchThreeAgain(true);

    public void OnClickRebackTeam() => GameService.Instance.OnCSMatchThreeAgain(false);

    public void ShowGiftPop() => Game?.ShowGiftOffer();

    public void ShowAgainButton(bool isVisible) => _AgainBtnObj.IsActive = isVisible;

    /// <summary>
    /// Checked every frame, so the button follows an offer that appears or goes away while the
    /// window is open.
    /// </summary>
    protected override void OnFrame() => _GiftBtnObj.IsActive = Game?.HasGiftOffer == true;
}
