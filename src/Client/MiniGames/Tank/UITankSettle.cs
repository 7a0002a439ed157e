/*
 * Plays the result of a won level as a chain of animations: a line for each enemy tank type, one
 * for the players' own remaining tanks, a dividing line and the totals. OnOpened stores the
 * players and counts their destroyed tanks by type, then ShowInfo builds the lines and
 * ShowTankItems works through them. The left and right halves of a step finish separately, and
 * RunOnSecondCall starts what follows when both have reported back. The buttons and any gift offer
 * wait for the end of the chain, in ShowGiftUI.
 */
using DefProto;
using PlayerInfo = DefProto.TankBattle.Types.Player;
using Tank = DefProto.TankBattle.Types.Tank;

namespace Client;

/// <summary>
/// The result of a level that the players have won. It counts the tanks that each player has destroyed, and their points.
/// </summary>
public sealed class UITankSettle : UITankResult
{
    public SceneObject player1;
    public Image player1Icon;
    public Text player1Name;
    public SceneObject player2;
    public Image player2Icon;
    public Text player2Name;
    public Text title;
    public UITankSettleTankItem tankItem1;
    public UITankSettleTankItem tankItem2;
    public UITankSettleTankTotal tankTotal1;
    public UITankSettleTankTotal tankTotal2;
    public UITankSettleTankLine line;
    public Button btnBack;
    public Button btnNext;
    public SceneObject buttons;
    public SceneObject words;

    /// <summary>
    /// Maps a tank type to the number of such tanks that player 1 destroyed.
    /// </summary>
    private readonly Dictionary<int, int> player1DestroyTanks = [];
    private readonly Dictionary<int, int> player2DestroyTanks = [];
    /// <summary>
    /// Stays null if the level has no player with this number. The animation steps then count that
    /// half as finished at once.
    /// </summary>
    private PlayerInfo? player1Info;
    private PlayerInfo? player2Info;

    public override void OnOpened(object? arg)
    {
        // Must come first, because it sets gameData and subGame, which the rest of the method
        // reads.
        base.OnOpened(arg);
        var level = gameData?.LevelId ?? 0;
        title.Value = level == 0 ? "关卡胜利" : $"关卡{level}胜利";
        words.IsActive = SubGameTankBattle.IsRanked && subGame is not { IsSpector: true };
        // Hides the buttons until ShowGiftUI enables them after the totals.
        EnableButton(false);
        foreach (var player in gameData?.Players.Values ?? [])
        {
            if (player.Number == 1) player1Info = Show(player, player1Icon, player1Name, player1DestroyTanks);
            if (player.Number == 2) player2Info = Show(player, player2Icon, player2Name, player2DestroyTanks);
        }
        // Hide players who left before this level began.
        player1.IsActive = tankItem1.Object.Parent!.IsActive = player1Info is not null;
        player2.IsActive = tankItem2.Object.Parent!.IsActive = player2Info is not null;
        ShowInfo();
    }

    /// <summary>Skips the current animation, and shows the final numbers at once.</summary>
    public void OnClickPass() => EventDispatcher.Instance.DispatchEvent(EventType.TankBattleSettlePass);

    public override void OnClickBack()
    {
        // Hides the buttons before the choice is sent, so that the player can't choose twice.
        EnableButton(false);
        base.OnClickBack();
    }

    public override void OnClickNext()
    {
        EnableButton(false);
        base.OnClickNext();
    }

    public void EnableButton(bool isEnabled)
    {
        buttons.IsActive = isEnabled;
        // Spectators have no buttons, because only players decide about the next level.
        btnBack.Object.IsActive = subGame is not { IsSpector: true };
        // A ranked match offers only the way back, not the next level.
        btnNext.Object.IsActive = btnBack.Object.IsActive && !SubGameTankBattle.IsRanked;
    }

    private static PlayerInfo Show(PlayerInfo player, Image icon, Text nameText, Dictionary<int, int> destroyedTanks)
    {
        FormTeamDataManager.Instance.ShowHeadPic(icon, player.PhotoUrl);
        nameText.Value = player.Nickname;
        // Destroyed tanks of the types 3, 4 and 3 give the counts 3: 2 and 4: 1.
        foreach (var tank in player.DestroyTanks.Values)
            destroyedTanks[tank.TankType] = destroyedTanks.GetValueOrDefault(tank.TankType) + 1;
        return player;
    }

    /// <summary>
    /// Counts the tank on the field as well as the lives: 2 lives and a surviving tank give 3. A
    /// missing tank adds nothing.
    /// </summary>
    private static int CountRemainingTanks(PlayerInfo player) =>
        player.Lives + (player.PlayerTankWhenSettle is { IsDestroyed: false } ? 1 : 0);

    private void ShowInfo()
    {
        var lines = new List<(UITankSettleTankItem Left, UITankSettleTankItem Right)>();
        // Leave out the players' own tanks, which have the types 1 and 2.
        foreach (var tank in (subGame?.AllTanks ?? []).Where(tank => tank.TankType is not (1 or 2)).OrderBy(tank => tank.Score))
            lines.Add(CreateTankItem(tank, tank));
        // Must be added last, because ShowTankItems counts remaining tanks instead of destroyed
        // ones in the last line.
        lines.Add(CreateTankItem(player1Info?.PlayerTankWhenSettle, player2Info?.PlayerTankWhenSettle));
        ShowTankItems(0, lines, () => line.Show(ShowTotals));
    }

    private (UITankSettleTankItem Left, UITankSettleTankItem Right) CreateTankItem(Tank? leftTank, Tank? rightTank) =>
        (CopyTankItem(tankItem1, leftTank), CopyTankItem(tankItem2, rightTank));

    private static UITankSettleTankItem CopyTankItem(UITankSettleTankItem template, Tank? tank)
    {
        var item = template.Object.CopyTo(template.Object.Parent).Get<UITankSettleTankItem>()!;
        item.tank = tank;
        item.Object.IsActive = true;
        return item;
    }

    /// <summary>
    /// Shows the line at the index and calls itself for the next one when both halves are done. An
    /// index equal to the count ends the chain and calls onFinished.
    /// </summary>
    private void ShowTankItems(int index, List<(UITankSettleTankItem Left, UITankSettleTankItem Right)> tankItems, Action onFinished)
    {
        if (index == tankItems.Count)
        {
            onFinished();
            return;
        }
        var isLast = index == tankItems.Count - 1;
        var showNext = RunOnSecondCall(() => ShowTankItems(index + 1, tankItems, onFinished));
        Count(tankItems[index].Left, player1Info, player1DestroyTanks);
        Count(tankItems[index].Right, player2Info, player2DestroyTanks);

        void Count(UITankSettleTankItem item, PlayerInfo? player, Dictionary<int, int> destroyed)
        {
            if (player is null)
            {
                // Reports the missing player's half as done. Without this call, the second report
                // wouldn't come and the chain would stop here.
                showNext();
                return;
            }
            // Two destroyed tanks of a type worth 200 points show the number 2 and 400 points.
            // Without tank data the points are 0.
            var num = isLast ? CountRemainingTanks(player) : destroyed.GetValueOrDefault(item.tank?.TankType ?? 0);
            item.Show(showNext, num * (item.tank is { } tank ? subGame?.GetTankScore(tank) ?? 0 : 0), num);
        }
    }

    private void ShowTotals()
    {
        var end = RunOnSecondCall(() =>
        {
            // For spectators the chain ends here, so their buttons stay hidden and no gift is
            // offered.
            if (subGame is not { IsSpector: true }) ShowGiftUI();
        });
        Show(tankTotal1, player1Info, player1DestroyTanks);
        Show(tankTotal2, player2Info, player2DestroyTanks);

        void Show(UITankSettleTankTotal total, PlayerInfo? player, Dictionary<int, int> destroyed)
        {
            if (player is null)
            {
                end();
                return;
            }
            // Two destroyed tanks worth 100 each and three remaining tanks worth 300 each give 200
            // + 900 = 1100 points.
            var score = destroyed.Sum(pair => pair.Value * (subGame?.GetTankScore(pair.Key) ?? 0)) + CountRemainingTanks(player)
                * (player.PlayerTankWhenSettle?.Score ?? 0);
            total.Show(end, score, player.Award);
        }
    }

    /// <summary>
    /// Joins two callbacks into one: the first call only sets the flag, and the second runs the
    /// action. A third call would run it again, so each half must report exactly once.
    /// </summary>
    private static Action RunOnSecondCall(Action action)
    {
        var wasCalled = false;
        return () =>
        {
            if (wasCalled) action();
            wasCalled = true;
        };
    }

    private void ShowGiftUI()
    {
        // The animations can end after the window was closed, and a gift offer must not open then.
        if (m_IsClose) return;
        // Finds nobody if the local user isn't one of the two players. The buttons are still
        // enabled, but no gift is offered.
        var self = new[] { player1Info, player2Info }.FirstOrDefault(player => player?.Uid == DataManager.Instance.uid);
        EnableButton(true);
        if (self is null || subGame is not { HasGiftOffer: true }) return;
        // Without an expensive gift there is nothing to choose between, so the window with a
        // single gift opens.
        UIManager.Instance.ShowSubPopWindow(
            self.ExpensiveGift is null ? UIDef.SubGameTankUIEndGiftB : UIDef.SubGameTankUIEndGiftA,
            args: new UITankEndGift.Arg(self, null));
    }
}
