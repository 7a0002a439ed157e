using DefProto;
using Google.Protobuf;
using Tables;
using Card = DefProto.BombCat.Types.Card;
using CardType = DefProto.BombCat.Types.CardType;
using Phase = DefProto.BombCat.Types.Phase;
using Result = DefProto.BombCat.Types.Player.Types.Result;
using Seated = DefProto.BombCat.Types.Player;

namespace Server;

/// <summary>One party of bomb cats, round after round.</summary>
public sealed partial class BombCatRoom : RematchRoom
{
    private const int DealtCards = 4;

    private List<Card> deck = [];
    private SCBombCatInfoPush info = new();
    private ServerClock.Timer? deadline;
    private long lastCard;

    private TableBombCatConfig Rules => Server.Tables.Get<TableBombCatConfig>()!.Rows[0];

    private IEnumerable<Seated> Living =>
        info.Players.Values.Where(player => player.Result == Result.Rplaying).OrderBy(player => player.Number);

    protected override (string, IMessage)? Farewell => ("room.bombcat.again_push", new SCBombCatAgainPush { Canceled = true });

    protected override bool CanPlayOn => Players.Count > 1;

    protected override void Begin() => BeginRound();

    protected override void TellAgreed(IEnumerable<long> players) =>
        Push("room.bombcat.again_push", new SCBombCatAgainPush { SelectedUids = { players } });

    protected override void OnCame(Player player) => player.Push("room.bombcat.info_push", info);

    /// <summary>Whoever goes is out of the round; one alone has won it.</summary>
    protected override void OnLeft(Player player)
    {
        if (info.Phase == Phase.Settle)
        {
            GoOnWithoutThem();
            return;
        }
        if (info.Players.GetValueOrDefault(player.Uid) is { Result: Result.Rplaying } seat) Lose(seat);
    }

    /// <summary>Before the first turn a player may have all cards but the way out changed, once.</summary>
    protected internal override Action? Use(Player player, int propsId)
    {
        if (propsId != Rules.RedealPropsID
            || Clock.Milliseconds >= info.StartTime
            || info.Players.GetValueOrDefault(player.Uid) is not { IsRedealed: false } hand)
            return null;
        return () =>
        {
            var returned = hand.Cards.Values.Where(card => card.Type != CardType.CtDefuse).ToList();
            foreach (var card in returned) hand.Cards.Remove(card.Id);
            // Bombs are in the pile by now, and nobody is dealt one.
            var fresh = deck.Where(card => card.Type is not (CardType.CtBomb or CardType.CtDefuse)).Take(returned.Count).ToList();
            deck.RemoveAll(fresh.Contains);
            deck.AddRange(returned);
            foreach (var card in fresh) hand.Cards.Add(card.Id, card);
            hand.IsRedealed = true;
            Shuffle();
            PushState();
        };
    }

    /// <summary>
    /// Offers hold for the whole round, at their price. The same player may not get the same thing thrown at them again for
    /// some seconds.
    /// </summary>
    protected internal override void OnGiven(Player player, Player target, TableGift gift, long amount)
    {
        var rules = Rules;
        var rest = gift.ID == rules.GiftId1 ? rules.GiftId1CD
            : gift.ID == rules.GiftId2 ? rules.GiftId2CD
            : gift.ID == rules.GiftId3 ? rules.GiftId3CD
            : 0;
        if (rest == 0
            || info.Phase != Phase.Running
            || info.Players.GetValueOrDefault(player.Uid)?.Gifts.FirstOrDefault(offer => offer.Id == gift.ID) is not { } given)
            return;
        given.TargetCoolDownTs[target.Uid] = Clock.Milliseconds + rest * 1000L;
        PushState();
    }

    /// <summary>Everybody gets a way out and some cards; then the bombs come in.</summary>
    protected override void BeginRound()
    {
        var counts = Server.Tables.Get<TableBombCatCards>()!.Rows.First(row => row.ID >= Math.Min(Players.Count, 6));
        deck = [.. Make(CardType.CtSee, counts.See), .. Make(CardType.CtDetect, counts.Detect), .. Make(CardType.CtRob, counts.Rob),
            .. Make(CardType.CtForce, counts.Force), .. Make(CardType.CtForce2, counts.Force2), .. Make(CardType.CtShuffle, counts.Shuffle),
            .. Make(CardType.CtSkip, counts.Skip),
            .. Make(CardType.CtTurn, counts.Turn), .. Make(CardType.CtDrawLast, counts.DrawLast),
            .. Make(CardType.CtExchange, counts.Exchange), .. Make(CardType.CtKnock, counts.Knock)];
        Shuffle();
        info = new SCBombCatInfoPush
        {
            Phase = Phase.Running,
            StartTime = Clock.Milliseconds + Rules.StartCountDownDuration * 1000L,
            RotationDirection = true,
            Config = new SCBombCatInfoPush.Types.Config
            {
                RedealPropsId = Rules.RedealPropsID, RedealPrice = Server.Tables.Get<TableProps>()?.Find(Rules.RedealPropsID)?.Price ?? 0
            },
        };
        foreach (var (number, player) in Players.Index())
        {
            var record = player.Describe();
            var seat = new Seated { Uid = player.Uid, Nickname = record.NickName, PhotoUrl = $"avatar:{record.Avatar}", Number = number };
            foreach (var card in Make(CardType.CtDefuse, 1).Concat(Take(DealtCards))) seat.Cards.Add(card.Id, card);
            AddOffers(seat);
            info.Players.Add(seat.Uid, seat);
        }
        deck.AddRange(Make(CardType.CtBomb, Players.Count - 1));
        deck.AddRange(Make(CardType.CtDefuse, Math.Max(counts.Defuse - Players.Count, 0)));
        Shuffle();
        PushState();
        deadline?.Stop();
        deadline = After(TimeSpan.FromSeconds(Rules.StartCountDownDuration), () => BeginTurn(Players[Random.Next(Players.Count)].Uid));
    }

    private List<Card> Make(CardType type, int count) =>
        [.. Enumerable.Range(0, Math.Max(count, 0)).Select(_ => new Card { Id = ++lastCard, Type = type })];

    private List<Card> Take(int count)
    {
        var taken = deck.Take(count).ToList();
        deck.RemoveRange(0, taken.Count);
        return taken;
    }

    private void Shuffle()
    {
        var cards = deck.ToArray();
        Random.Shuffle(cards);
        deck = [.. cards];
    }

    private void AddOffers(Seated seat)
    {
        var rules = Rules;
        seat.Gifts.Add(new[] { rules.GiftId1, rules.GiftId2, rules.GiftId3 }.Select(id => Offer(seat.Uid, id)).OfType<GiftGoods>());
        seat.NormalGift = OfferThanks(seat.Uid, rules.NormalGiftID is [var gift, ..] ? gift : rules.GiftId1);
        seat.SpecialGift = OfferThanks(seat.Uid, rules.SpecialGiftID, rules.ChampionGiftDiscount, isSpecial: true);
    }

    /// <summary>Tells everybody how the table stands; what led to it is told once.</summary>
    private void PushState()
    {
        // Whoever still has to answer a card must not lose sight of it.
        if (robbed != 0 || isDefused) info.Play ??= asked;
        info.DrawDeckCount = deck.Count;
        info.DrawBombPercent = deck.Count == 0 ? 0 : (float)deck.Count(card => card.Type == CardType.CtBomb) / deck.Count;
        Push("room.bombcat.info_push", info);
        (info.Draw, info.Play, info.RobChoose, info.Action) = (null, null, null, null);
    }

    private void Lose(Seated seat)
    {
        seat.Result = Result.Rlose;
        seat.RoundCount = 0;
        seat.Rank = Living.Count() + 1;
        seat.Cards.Clear();
        if (Living.Count() > 1)
        {
            if (robbed == seat.Uid)
            {
                var next = robber;
                robbed = robber = 0;
                GoOn(next);
            }
            else if (info.CurrentPlayerUid == seat.Uid) BeginTurn(Next(seat.Number));
            else PushState();
            return;
        }
        deadline?.Stop();
        var isLost = Living.Any(winner => Find(winner) is Resident);
        Server.Get<BombCats>().Strengths.Learn(Players, _ => !isLost);
        foreach (var winner in Living.ToList()) (winner.Result, winner.Rank) = (Result.Rwin, 1);
        info.Phase = Phase.Settle;
        // Their friend may have left meanwhile.
        foreach (var player in info.Players.Values.Where(player => !RoundGifts.AreDue(Players, player.Uid)))
            (player.NormalGift, player.SpecialGift) = (null, null);
        (bomb, isDefused, robbed, robber) = (null, false, 0, 0);
        info.CurrentPlayerUid = 0;
        var awards = Server.Tables.Get<TableBombCatAward>()?.Find(info.Players.Count)?.Award ?? [];
        Settle(
            info.Players.Values.Select(
                player => new GameResult(player.Uid, player.Rank, Award: awards.ElementAtOrDefault(player.Rank - 1))));
        PushState();
    }
}
