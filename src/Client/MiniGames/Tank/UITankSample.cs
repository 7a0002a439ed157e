/*
 * Opens the tank battle's screens and windows with made-up level data, so that each state can be
 * viewed without a match. Each public method builds a level with CreateLevelState, changes it
 * where needed and opens one state. OpenMainScreen serves the main screen, and the result windows
 * go through PreparePortraitScreen and UIManager. The gift offers are opened on top of the lost
 * window.
 */
using DefProto;
using Phase = DefProto.TankBattle.Types.Phase;
using PlayerInfo = DefProto.TankBattle.Types.Player;
using Tank = DefProto.TankBattle.Types.Tank;

namespace Gallery;

public sealed class UITankSample : Sample
{
    public override double SecondsUntilPicture => 14;

    public void ShowMainScreen() => OpenMainScreen(CreateLevelState(Phase.Running));

    public void ShowMissingTeammate()
    {
        var level = CreateLevelState(Phase.Running);
        // Players are keyed by Uid, which is one less than Number, so this removes player 1.
        level.Players.Remove(0);
        OpenMainScreen(level);
    }

    /// <summary>Shows the main screen for a player who has lost their last tank, while their teammate plays on.</summary>
    public void Out()
    {
        var level = CreateLevelState(Phase.Running);
        // With no enemies left, the screen hides the enemy panel unless the match is ranked.
        level.LeftEnemyType.Clear();
        // Without a running game, OnFrame would hide outObj again, so the screen is disabled when
        // the object is shown.
        var screen = OpenMainScreen(level);
        (screen.Enabled, screen.outObj!.IsActive) = (false, true);
    }

    public void ShowSpectatorView() => OpenMainScreen(CreateLevelState(Phase.Running)).Watching(true);

    public void ShowPortraitScreen()
    {
        World.Current.Surface.Resize(720, 1280);
        ShowMainScreen();
    }

    public void Won()
    {
        PreparePortraitScreen();
        UIManager.Instance.OpenPopWindow(UIDef.SubGameTankUISettle, args: CreateLevelState(Phase.Settle));
    }

    public void ShowResultWithoutTeammate()
    {
        PreparePortraitScreen();
        var level = CreateLevelState(Phase.Settle);
        // Key 1 belongs to the player with Number 2, so the right half of the result stays empty.
        level.Players.Remove(1);
        UIManager.Instance.OpenPopWindow(UIDef.SubGameTankUISettle, args: level);
    }

    public void Lost()
    {
        PreparePortraitScreen();
        UIManager.Instance.OpenPopWindow(UIDef.SubGameTankUILose, args: CreateLevelState(Phase.Settle));
    }

    public void ShowTwoGifts() => OfferGifts(UIDef.SubGameTankUIEndGiftA);

    public void ShowOneGift() => OfferGifts(UIDef.SubGameTankUIEndGiftB);

    private static void OfferGifts(string windowPath)
    {
        Lost();
        // Key 0 is the player with Number 1, who has both a normal and an expensive gift.
        UIManager.Instance.ShowSubPopWindow(windowPath, args: new UITankEndGift.Arg(CreateLevelState(Phase.Settle).Players[0], null));

        static void Lost() => new UITankSample().Lost();
    }

    private static UITankMain OpenMainScreen(SCTankBattleInfoPush level)
    {
        PreparePortraitScreen();
        UIManager.Instance.OpenLevelWindow(UIDef.SubGameTankMainUI);
        var screen = World.Current.FindFirst<UITankMain>()!;
        screen.WaittingJoin(false);
        // Lets OnStart run before the level is pushed. OnStart pushes the current game's data, and
        // without a game that is null, which would hide the players again.
        World.Current.RunFrame();
        screen.OnTankBattleInfoPush(level);
        return screen;
    }

    private static void PreparePortraitScreen()
    {
        World.Current.Surface.IsPortrait = true;
        // Windows look up table rows while they open, such as the name of a special gift, so the
        // tables must be loaded first.
        TableManager.Instance.LoadTables();
    }

    private static SCTankBattleInfoPush CreateLevelState(Phase phase)
    {
        // The 17 entries make the main screen show 17 enemy icons.
        var level = new SCTankBattleInfoPush { Phase = phase, LevelId = 3, LeftEnemyType = { Enumerable.Repeat(3, 17) } };
        foreach (var (number, name, avatar) in new[] { (1, "小满", 300001), (2, "住在星屿的大熊先生", 300004) })
        {
            var player = new PlayerInfo
            {
                Uid = number - 1,
                Number = number,
                Nickname = name,
                PhotoUrl = $"avatar:{avatar}",
                TankLevel = number,
                Lives = 3,
                Award = 4 + number,
                NormalGift = new GiftGoods { Id = 100002, Price = 5, Discount = 100 },
                ExpensiveGift = new GiftGoods { Id = 100005, OriginalPrice = 52, Price = 41, Discount = 80, IsSpecial = true },
                PlayerTankWhenSettle = new Tank { TankType = number, Level = number, Score = 300 },
            };
            // The types run 3, 4, 5, 6 and start again, so nine tanks give three of type 3 and two
            // each of types 4, 5 and 6.
            for (var i = 0; i < 9; i++) player.DestroyTanks.Add(i, new Tank { TankType = 3 + i % 4 });
            level.Players.Add(player.Uid, player);
        }
        return level;
    }
}
