/*
 * Keeps the deck and the state of a Bomb Cat round, from the deal to the results. BeginRound
 * builds a new deck and a new info message, deals, and sets a timer that passes the first turn to
 * BeginTurn. The turn logic then changes the shared deck and info. The clients see such changes
 * only after PushState, because info is both the game state and the message they receive.
 * Eliminate handles exploded bombs and leaving players alike, and settles the round once no more
 * than one player remains. The deadline field holds the one pending timeout, which must be stopped
 * before another is set.
 */
using DefProto;
using Google.Protobuf;
using Tables;
using Card = DefProto.BombCat.Types.Card;
using CardType = DefProto.BombCat.Types.CardType;
using Phase = DefProto.BombCat.Types.Phase;
using Result = DefProto.BombCat.Types.Player.Types.Result;
using Seated = DefProto.BombCat.Types.Player;

namespace Server;

/// <summary>A game of Bomb Cat. The same players can play several rounds in a row.</summary>
public sealed partial class BombCatRoom : RematchRoom
{
    /// <summary>
    /// Dealt on top of the defusing card, so a full hand starts with five cards.
    /// </summary>
    private const int DealtCards = 4;

    /// <summary>
    /// Index 0 is the top and the last index is the bottom. ShuffleDeck replaces the list, so don't
    /// keep a reference to it.
    /// </summary>
    private List<Card> deck = [];
    private SCBombCatInfoPush info = new();
    private ServerClock.Timer? deadline;
    /// <summary>
    /// Keeps counting across rounds, so card ids in a room don't repeat. The first id is 1, which
    /// leaves 0 free for "no card".
    /// </summary>
    private long lastCardId;

    private TableBombCatConfig Rules => Server.Tables.Get<TableBombCatConfig>()!.Rows[0];

    /// <summary>
    /// Evaluated again on each use, so it reflects a Result that was changed just before.
    /// </summary>
    private IEnumerable<Seated> RemainingPlayers =>
        info.Players.Values.Where(player => player.Result == Result.Rplaying).OrderBy(player => player.Number);

    protected override (string, IMessage)? ReturnToLobbyPush => ("room.bombcat.again_push", new SCBombCatAgainPush { Canceled = true });

    protected override bool HasEnoughPlayers => Players.Count > 1;

    protected override void Begin() => BeginRound();

    protected override void PushVotes(IEnumerable<long> players) =>
        Push("room.bombcat.again_push", new SCBombCatAgainPush { SelectedUids = { players } });

    /// <summary>
    /// The one-time action fields are cleared after each push, so a newcomer gets the state without
    /// an old action.
    /// </summary>
    protected override void OnJoined(Player player) => player.Push("room.bombcat.info_push", info);

    /// <summary>Eliminates a player who leaves during a round. The last remaining player wins.</summary>
    protected override void OnLeft(Player player)
    {
        // The ranks are final by now, so leaving only matters for the rematch.
        if (info.Phase == Phase.Settle)
        {
            OnPlayerLeftAfterRound();
            return;
        }
        if (info.Players.GetValueOrDefault(player.Uid) is { Result: Result.Rplaying } seat) Eliminate(seat);
    }

    /// <summary>Returns the effect of the item that gives a player new cards before the first turn.</summary>
    protected internal override Action? GetPropEffect(Player player, int propsId)
    {
        // Only possible during the countdown, and once per round. A player without a seat fails
        // the last check too.
        if (propsId != Rules.RedealPropsID
            || Clock.Milliseconds >= info.StartTime
            || info.Players.GetValueOrDefault(player.Uid) is not { IsRedealed: false } hand)
            return null;
        return () =>
        {
            // The defusing card stays in the hand, so a full hand returns four cards.
            var returned = hand.Cards.Values.Where(card => card.Type != CardType.CtDefuse).ToList();
            foreach (var card in returned) hand.Cards.Remove(card.Id);
            // The deck already contains the bombs, but players must not be dealt any.
            var fresh = deck.Where(card => card.Type is not (CardType.CtBomb or CardType.CtDefuse)).Take(returned.Count).ToList();
            // The new cards were picked before the old ones go back, so a player can't be dealt
            // their own cards again. If the deck has too few suitable cards, the hand gets
            // smaller.
            deck.RemoveAll(fresh.Contains);
            deck.AddRange(returned);
            foreach (var card in fresh) hand.Cards.Add(card.Id, card);
            hand.IsRedealed = true;
            ShuffleDeck();
            PushState();
        };
    }

    /// <summary>Starts a cooldown before the player can throw the same gift at the same target again.</summary>
    protected internal override void OnGiftGiven(Player player, Player target, TableGift gift, long amount)
    {
        var rules = Rules;
        var rest = gift.ID == rules.GiftId1 ? rules.GiftId1CD
            : gift.ID == rules.GiftId2 ? rules.GiftId2CD
            : gift.ID == rules.GiftId3 ? rules.GiftId3CD
            : 0;
        // Other gifts have a rest of 0 and need no cooldown.
        if (rest == 0
            || info.Phase != Phase.Running
            || info.Players.GetValueOrDefault(player.Uid)?.Gifts.FirstOrDefault(offer => offer.Id == gift.ID) is not { } given)
            return;
        given.TargetCoolDownTs[target.Uid] = Clock.Milliseconds + rest * 1000L;
        PushState();
    }

    /// <summary>Deals each player one card that defuses bombs, and some others. The bombs are only added to the deck afterwards.</summary>
    protected override void BeginRound()
    {
        // Takes the first row in table order that covers the player count, so the rows must be
        // sorted by ID. More than six players use the same row as six.
        var counts = Server.Tables.Get<TableBombCatCards>()!.Rows.First(row => row.ID >= Math.Min(Players.Count, 6));
        deck = [.. CreateCards(CardType.CtSee, counts.See), .. CreateCards(CardType.CtDetect, counts.Detect),
            .. CreateCards(CardType.CtRob, counts.Rob),
            .. CreateCards(CardType.CtForce, counts.Force), .. CreateCards(CardType.CtForce2, counts.Force2),
            .. CreateCards(CardType.CtShuffle, counts.Shuffle),
            .. CreateCards(CardType.CtSkip, counts.Skip),
            .. CreateCards(CardType.CtTurn, counts.Turn), .. CreateCards(CardType.CtDrawLast, counts.DrawLast),
            .. CreateCards(CardType.CtExchange, counts.Exchange), .. CreateCards(CardType.CtKnock, counts.Knock)];
        ShuffleDeck();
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
        // Seat numbers start at 0 without gaps. FindNextPlayerUid relies on this when it wraps
        // around the table.
        foreach (var (number, player) in Players.Index())
        {
            var record = player.CreatePlayerMessage();
            var seat = new Seated { Uid = player.Uid, Nickname = record.NickName, PhotoUrl = $"avatar:{record.Avatar}", Number = number };
            foreach (var card in CreateCards(CardType.CtDefuse, 1).Concat(TakeFromDeck(DealtCards))) seat.Cards.Add(card.Id, card);
            AddGiftOffers(seat);
            info.Players.Add(seat.Uid, seat);
        }
        // One bomb fewer than players, so four players get three bombs and one can survive.
        deck.AddRange(CreateCards(CardType.CtBomb, Players.Count - 1));
        // The configured number includes the cards already dealt. With 6 configured and 4 players,
        // 2 go into the deck.
        deck.AddRange(CreateCards(CardType.CtDefuse, Math.Max(counts.Defuse - Players.Count, 0)));
        ShuffleDeck();
        PushState();
        deadline?.Stop();
        // CurrentPlayerUid stays 0 until this fires, so nobody can act before. Players is read at
        // that time, not now.
        deadline = RunAfter(TimeSpan.FromSeconds(Rules.StartCountDownDuration), () => BeginTurn(Players[Random.Next(Players.Count)].Uid));
    }

    /// <summary>
    /// Builds the list at once. A lazy query would create cards with new ids each time it is read.
    /// </summary>
    private List<Card> CreateCards(CardType type, int count) =>
        [.. Enumerable.Range(0, Math.Max(count, 0)).Select(_ => new Card { Id = ++lastCardId, Type = type })];

    /// <summary>
    /// Takes cards from the top, and returns fewer if the deck runs short.
    /// </summary>
    private List<Card> TakeFromDeck(int count)
    {
        var taken = deck.Take(count).ToList();
        deck.RemoveRange(0, taken.Count);
        return taken;
    }

    private void ShuffleDeck()
    {
        var cards = deck.ToArray();
        Random.Shuffle(cards);
        deck = [.. cards];
    }

    private void AddGiftOffers(Seated seat)
    {
        var rules = Rules;
        seat.Gifts.Add(
            new[] { rules.GiftId1, rules.GiftId2, rules.GiftId3 }.Select(id => CreateGiftOffer(seat.Uid, id)).OfType<GiftGoods>());
        seat.NormalGift = CreateThankYouOffer(seat.Uid, rules.NormalGiftID is [var gift, ..] ? gift : rules.GiftId1);
        seat.SpecialGift = CreateThankYouOffer(seat.Uid, rules.SpecialGiftID, rules.ChampionGiftDiscount, isSpecial: true);
    }

    /// <summary>Sends the state of the round to everyone, with the last action if it hasn't been sent yet.</summary>
    private void PushState()
    {
        // Include the card that still needs a response. Otherwise, clients would stop asking for one.
        if (robbedUid != 0 || isDefused) info.Play ??= unansweredPlay;
        info.DrawDeckCount = deck.Count;
        // A fraction from 0 to 1, such as 0.1 for 2 bombs in 20 cards. Residents compare it with
        // Danger. An empty deck would otherwise give NaN.
        info.DrawBombPercent = deck.Count == 0 ? 0 : (float)deck.Count(card => card.Type == CardType.CtBomb) / deck.Count;
        Push("room.bombcat.info_push", info);
        (info.Draw, info.Play, info.RobChoose, info.Action) = (null, null, null, null);
    }

    private void Eliminate(Seated seat)
    {
        seat.Result = Result.Rlose;
        seat.RoundCount = 0;
        // The seat no longer counts as remaining, so the first of four players to go out gets 3 +
        // 1 = 4.
        seat.Rank = RemainingPlayers.Count() + 1;
        seat.Cards.Clear();
        if (RemainingPlayers.Count() > 1)
        {
            // If the robbed player is gone, no card can be given, so the robber's turn continues.
            // If the current player is gone, BeginTurn passes the turn on and cancels any open
            // robbery.
            if (robbedUid == seat.Uid)
            {
                var next = robberUid;
                robbedUid = robberUid = 0;
                ContinueTurn(next);
            }
            else if (info.CurrentPlayerUid == seat.Uid) BeginTurn(FindNextPlayerUid(seat.Number));
            else PushState();
            return;
        }
        deadline?.Stop();
        // Must be checked before the winner's Result changes below, because RemainingPlayers would
        // then be empty.
        var isLost = RemainingPlayers.Any(winner => FindPlayer(winner) is Resident);
        Server.Get<BombCats>().Strengths.UpdateRatings(Players, _ => !isLost);
        foreach (var winner in RemainingPlayers.ToList()) (winner.Result, winner.Rank) = (Result.Rwin, 1);
        info.Phase = Phase.Settle;
        // Withdraw a player's gift offers if no other human player is left to receive a gift.
        foreach (var player in info.Players.Values.Where(player => !RoundGifts.HasGiftRecipient(Players, player.Uid)))
            (player.NormalGift, player.SpecialGift) = (null, null);
        (bomb, isDefused, robbedUid, robberUid) = (null, false, 0, 0);
        info.CurrentPlayerUid = 0;
        // Chosen by the number of seats at the start, including players who have left. Rank 1 gets
        // the first entry.
        var awards = Server.Tables.Get<TableBombCatAward>()?.Find(info.Players.Count)?.Award ?? [];
        ShowResults(
            info.Players.Values.Select(
                player => new GameResult(player.Uid, player.Rank, Award: awards.ElementAtOrDefault(player.Rank - 1))));
        PushState();
    }
}
