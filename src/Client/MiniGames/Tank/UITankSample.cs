using DefProto;
using Phase = DefProto.TankBattle.Types.Phase;
using PlayerInfo = DefProto.TankBattle.Types.Player;
using Tank = DefProto.TankBattle.Types.Tank;

namespace Gallery;

public sealed class UITankSample : Sample
{
    public override double SecondsUntilPicture => 14;

    public void Main() => OpenMain(Level(Phase.Running));

    public void FriendGone()
    {
        var level = Level(Phase.Running);
        level.Players.Remove(0);
        OpenMain(level);
    }

    /// <summary>Shows the battle after the player has lost their last tank, while their teammate faces the last enemy.</summary>
    public void Out()
    {
        var level = Level(Phase.Running);
        level.LeftEnemyType.Clear();
        var screen = OpenMain(level);
        (screen.Enabled, screen.outObj!.IsActive) = (false, true);
    }

    public void Watched() => OpenMain(Level(Phase.Running)).Watching(true);

    public void MainUpright()
    {
        World.Current.Surface.Resize(720, 1280);
        Main();
    }

    public void Won()
    {
        Prepare();
        UIManager.Instance.OpenPopWindow(UIDef.SubGameTankUISettle, args: Level(Phase.Settle));
    }

    public void Alone()
    {
        Prepare();
        var level = Level(Phase.Settle);
        level.Players.Remove(1);
        UIManager.Instance.OpenPopWindow(UIDef.SubGameTankUISettle, args: level);
    }

    public void Lost()
    {
        Prepare();
        UIManager.Instance.OpenPopWindow(UIDef.SubGameTankUILose, args: Level(Phase.Settle));
    }

    public void TwoGifts() => OfferGifts(UIDef.SubGameTankUIEndGiftA);

    public void OneGift() => OfferGifts(UIDef.SubGameTankUIEndGiftB);

    private static void OfferGifts(string window)
    {
        Lost();
        UIManager.Instance.ShowSubPopWindow(window, args: new UITankEndGift.Arg(Level(Phase.Settle).Players[0], null));

        static void Lost() => new UITankSample().Lost();
    }

    private static UITankMain OpenMain(SCTankBattleInfoPush level)
    {
        Prepare();
        UIManager.Instance.OpenLevelWindow(UIDef.SubGameTankMainUI);
        var screen = World.Current.FindFirst<UITankMain>()!;
        screen.WaittingJoin(false);
        World.Current.RunFrame();
        screen.OnTankBattleInfoPush(level);
        return screen;
    }

    private static void Prepare()
    {
        World.Current.Surface.IsPortrait = true;
        TableManager.Instance.LoadTables();
    }

    private static SCTankBattleInfoPush Level(Phase phase)
    {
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
            for (var i = 0; i < 9; i++) player.DestroyTanks.Add(i, new Tank { TankType = 3 + i % 4 });
            level.Players.Add(player.Uid, player);
        }
        return level;
    }
}
