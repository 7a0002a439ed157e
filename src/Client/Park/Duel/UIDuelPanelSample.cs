/*
 * Opens the duel panel with fixed data so that its states can be looked at one by one. Each public
 * method hands Open a callback, and Open fills DuelDataManager, places both data roots, refreshes
 * the panel and then runs that callback.
 */
using System.Numerics;

namespace Gallery;

public sealed class UIDuelPanelSample : Sample
{
    public void ShowSkillSelection() => Open(panel =>
    {
        panel.ShowSkillPanel();
        panel.HideGuidePanel();
    });

    public void ShowInstructions() => Open(panel =>
    {
        panel.ShowSkillPanel();
        panel.ShowGuidePanel();
    });

    public void ShowLostBalloons() => Open(panel =>
    {
        panel.ShowTipText("等待对方玩家选择");
        panel.UpdateSkillImpact(3, -4);
    });

    private static void Open(Action<UIDuelPanel> show)
    {
        Crowd.AddPlayers();
        var duel = DuelDataManager.Instance;
        (duel.OtherUid, duel.SelfHp, duel.OtherHp, duel.SelfCoin, duel.OtherCoin) = (3, 7, 10, 2, 5);
        UIManager.Instance.OpenLevelWindow(UIDef.UIDuelPanel, window =>
        {
            var panel = (UIDuelPanel)window!;
            (panel.SelfDataRoot.Offset, panel.OtherDataRoot.Offset) = (new Vector2(-950, -10), new Vector2(950, -10));
            // Refresh first, so that the callback's changes are made on top of the refreshed
            // state.
            panel.UpdateState();
            show(panel);
        });
    }
}
