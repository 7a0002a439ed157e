/*
 * Sets up Bomb Cat in several states for gallery pictures, without a server. Start prepares the
 * tables, the team and the game; Table builds on it by dispatching a made-up push for four
 * players. The Show methods use one of these directly, or change the result of Table further.
 */
using DefProto;
using Card = DefProto.BombCat.Types.Card;
using CardType = DefProto.BombCat.Types.CardType;
using Phase = DefProto.BombCat.Types.Phase;

namespace Gallery;

public sealed class SubGameMainUIBombCatSample : Sample
{
    private static readonly string[] Names = ["小满", "大熊", "一颗小星星", "阿月"];

    public override double SecondsUntilPicture => 1.5;

    public void ShowWaitingForPlayers() => Start();

    public void ShowOwnTurn() => Table();

    /// <summary>Shows the moment after dealing, when the player can still buy new cards.</summary>
    public void ShowDealtCards()
    {
        var info = Table();
        // Five seconds ahead keeps the offer of new cards open. The changed state must be
        // dispatched again, because Table has already sent it once with the start time in the
        // past.
        info.StartTime = TimeUtil.GetServerTimeStampToMilliseconds() + 5000;
        info.Phase = Phase.Init;
        info.Config = new() { RedealPrice = 50 };
        EventDispatcher.Instance.DispatchEvent(EventType.SubGameBombCatInfoPush, info);
    }

    public void ShowSelectedCard()
    {
        var card = Table().Players[0].Cards.Values.First(card => card.Type == CardType.CtForce);
        World.Current.RunFrame();
        World.Current.FindFirst<SubGameMainUIBombCat>()!.ChangeSelectCard(card.Id);
    }

    /// <summary>Starts a round with four players, and returns its state.</summary>
    internal static SCBombCatInfoPush Table()
    {
        Start();
        // The start time is set just before this moment, so no new cards are offered.
        // CurrentPlayerUid is left at 0, which is also the Uid of the first player.
        var now = TimeUtil.GetServerTimeStampToMilliseconds();
        var info = new SCBombCatInfoPush
        {
            Phase = Phase.Running, StartTime = now - 1, RotationDirection = true, DrawDeckCount = 18, DrawBombPercent = 0.16f,
            OperationStartTime = now, OperationEndTime = now + 10000
        };
        foreach (var (number, name) in Names.Index())
        {
            var player = new DefProto.BombCat.Types.Player
            {
                Uid = number, Number = number, Nickname = name, PhotoUrl = $"avatar:{300001 + number}", Rank = number + 1
            };
            player.NormalGift = new GiftGoods { Id = 100070, OriginalPrice = 9, Price = 9, Discount = 100 };
            player.SpecialGift = new GiftGoods { Id = 100071, OriginalPrice = 188, Price = 150, Discount = 80, IsSpecial = true };
            // Card IDs combine player and type: type value 3 for player 2 gives 23. They stay
            // unique while type values are below 10.
            for (var card = CardType.CtDefuse; card <= CardType.CtForce; card++)
                player.Cards.Add(number * 10 + (int)card, new Card { Id = number * 10 + (int)card, Type = card });
            info.Players.Add(number, player);
        }
        EventDispatcher.Instance.DispatchEvent(EventType.SubGameBombCatInfoPush, info);
        return info;
    }

    private static void Start()
    {
        World.Current.Surface.IsPortrait = true;
        TableManager.Instance.LoadTables();
        FormTeamDataManager.Instance.SelfIsInTeam = true;
        SubGameManager.Instance.StartGame(SubGameType.BombCat, []);
    }
}
