using DefProto;
using Action = DefProto.SCBombCatInfoPush.Types.OperationAction;
using Card = DefProto.BombCat.Types.Card;
using CardType = DefProto.BombCat.Types.CardType;
using Phase = DefProto.BombCat.Types.Phase;
using Result = DefProto.BombCat.Types.Player.Types.Result;
using Seated = DefProto.BombCat.Types.Player;

namespace Server;

/// <summary>Manages the turns in Bomb Cat, and applies the effects of the cards.</summary>
public sealed partial class BombCatRoom
{
    private const int SeenCards = 3;

    /// <summary>Extra seconds for a turn, because a picture of the played card covers the screen at first.</summary>
    private const int CardPictureTime = 3;
    private const int RandomPlace = -2;
    private const int BottomPlace = -1;

    /// <summary>The bomb that the current player has drawn, until they put it back or it explodes.</summary>
    private Card? bomb;
    private bool isDefused;

    /// <summary>Whether the current player is looking at the next cards in the deck.</summary>
    private bool isLookingAtCards;

    /// <summary>Uid of the player who must give one of their cards to another player, or 0 if there is none.</summary>
    private long robbedUid;
    private long robberUid;

    /// <summary>The last played card, while a player still has to respond to it.</summary>
    private SCBombCatInfoPush.Types.OperationPlay? unansweredPlay;

    internal bool TryDrawCard(Player player) => CanDrawOrPlayCard(player) && TryDrawForCurrentPlayer(fromBottom: false);

    internal bool TryPlayCard(Player player, long cardId, long targetUid)
    {
        if (!CanPlayCard(player, cardId, out var hand, out var card)) return false;
        Seated? target = null;
        if (card.Type is CardType.CtRob or CardType.CtForce or CardType.CtForce2 or CardType.CtExchange or CardType.CtKnock)
        {
            target = info.Players.GetValueOrDefault(targetUid);
            if (target is not { Result: Result.Rplaying }) return false;
            if (target.Uid == player.Uid && card.Type is not (CardType.CtForce or CardType.CtForce2)) return false;
            if (target.Cards.Count == 0 && card.Type is CardType.CtRob or CardType.CtKnock) return false;
        }
        hand.Cards.Remove(cardId);
        info.DiscardLastCard = card;
        info.Play = new SCBombCatInfoPush.Types.OperationPlay
        {
            CardId = cardId,
            PlayPlayerUid = player.Uid,
            TargetPlayerUid = target?.Uid ?? 0
        };
        ApplyCard(card.Type, hand, target);
        return true;
    }

    internal bool TryGiveCard(Player player, long cardId)
    {
        if (player.Uid != robbedUid || !info.Players[robbedUid].Cards.Remove(cardId, out var card)) return false;
        info.Players[robberUid].Cards.Add(cardId, card);
        info.RobChoose = new SCBombCatInfoPush.Types.OperationRobChoose
        {
            RobPlayerUid = robberUid,
            BeRobedPlayerUid = robbedUid,
            CardId = cardId
        };
        var next = robberUid;
        robbedUid = robberUid = 0;
        ContinueTurn(next);
        return true;
    }

    /// <summary>Continues a player's turn after they have looked at cards, or puts their defused bomb back into the deck.</summary>
    internal void FinishCardAction(Player player, int deckIndex)
    {
        if (isLookingAtCards && info.CurrentPlayerUid == player.Uid) ContinueTurn(player.Uid);
        else PutBombBack(player, deckIndex);
    }

    /// <summary>Puts the current player's defused bomb back into the deck.</summary>
    /// <param name="deckIndex">The number of cards above the bomb, -1 for the bottom of the deck, or -2 for a random place.</param>
    private void PutBombBack(Player player, int deckIndex)
    {
        if (bomb is not { } held || !isDefused || info.CurrentPlayerUid != player.Uid) return;
        var place = deckIndex switch
        {
            BottomPlace => deck.Count,
            >= 0 => Math.Min(deckIndex, deck.Count),
            _ => Random.Next(deck.Count + 1),
        };
        deck.Insert(place, held);
        info.Players[player.Uid].Cards.Remove(held.Id);
        info.Action = new Action { CardId = info.DiscardLastCard?.Id ?? 0, ActionPlayerUid = player.Uid, DrawDeckIndex = deckIndex };
        (bomb, isDefused) = (null, false);
        EndTurn();
    }

    /// <summary>Chooses the card that a player gives away. A card that can defuse a bomb is only chosen if there is no other.</summary>
    private static long ChooseCardToGive(Seated hand) => hand.Cards.Values.OrderBy(card => card.Type == CardType.CtDefuse).First().Id;

    private bool CanDrawOrPlayCard(Player player) =>
        info.Phase == Phase.Running
            && info.CurrentPlayerUid == player.Uid
            && bomb is null
            && robbedUid == 0
            && Clock.Milliseconds >= info.StartTime;

    /// <summary>Returns whether a player may play a card now. While they hold a bomb, they can only defuse it.</summary>
    private bool CanPlayCard(Player player, long cardId, out Seated hand, out Card card)
    {
        card = null!;
        if (!info.Players.TryGetValue(player.Uid, out hand!) || !hand.Cards.TryGetValue(cardId, out card!)) return false;
        return card.Type switch
        {
            CardType.CtBomb => false,
            CardType.CtDefuse => bomb is not null && !isDefused && info.CurrentPlayerUid == player.Uid,
            _ => CanDrawOrPlayCard(player),
        };
    }

    private void ApplyCard(CardType type, Seated hand, Seated? target)
    {
        switch (type)
        {
            case CardType.CtDefuse:
                isDefused = true;
                unansweredPlay = info.Play;
                StartActionTimer(Rules.RestoreBombDuration, () => PutBombBack(FindPlayer(hand), RandomPlace));
                break;
            case CardType.CtSee:
                info.Play.Cards.Add(deck.Take(SeenCards));
                ContinueTurn(hand.Uid);
                isLookingAtCards = true;
                break;
            case CardType.CtDetect:
                info.Play.DrawDeckIndex = Math.Max(deck.FindIndex(card => card.Type == CardType.CtBomb), 0);
                ContinueTurn(hand.Uid, Rules.WaitNextOperationDuration + CardPictureTime);
                break;
            case CardType.CtRob:
                (robberUid, robbedUid) = (hand.Uid, target!.Uid);
                unansweredPlay = info.Play;
                StartActionTimer(Rules.RobChooseDuration, () => TryGiveCard(FindPlayer(target), ChooseCardToGive(target)));
                break;
            case CardType.CtForce or CardType.CtForce2:
                hand.RoundCount = 0;
                BeginTurn(target!.Uid, type == CardType.CtForce ? 1 : 2);
                break;
            case CardType.CtShuffle:
                ShuffleDeck();
                ContinueTurn(hand.Uid);
                break;
            case CardType.CtSkip:
                EndTurn();
                break;
            case CardType.CtTurn:
                info.RotationDirection = !info.RotationDirection;
                EndTurn();
                break;
            case CardType.CtDrawLast:
                TryDrawForCurrentPlayer(fromBottom: true);
                break;
            case CardType.CtExchange:
                var (mine, theirs) = (hand.Cards.Clone(), target!.Cards.Clone());
                hand.Cards.Clear();
                hand.Cards.Add(theirs);
                target.Cards.Clear();
                target.Cards.Add(mine);
                ContinueTurn(hand.Uid, Rules.WaitNextOperationDuration + CardPictureTime);
                break;
            case CardType.CtKnock:
                var lost = target!.Cards.Keys.ElementAt(Random.Next(target.Cards.Count));
                info.Play.TargetCardId = lost;
                info.DiscardLastCard = target.Cards[lost];
                target.Cards.Remove(lost);
                ContinueTurn(hand.Uid, Rules.WaitNextOperationDuration + CardPictureTime);
                break;
        }
    }

    private bool TryDrawForCurrentPlayer(bool fromBottom)
    {
        if (deck.Count == 0) return false;
        var card = fromBottom ? deck[^1] : deck[0];
        deck.Remove(card);
        var hand = info.Players[info.CurrentPlayerUid];
        hand.Cards.Add(card.Id, card);
        info.Draw = new SCBombCatInfoPush.Types.OperationDraw { DrawPlayerUid = hand.Uid, Card = card };
        if (card.Type != CardType.CtBomb)
        {
            EndTurn();
            return true;
        }
        bomb = card;
        isDefused = false;
        var canDefuse = hand.Cards.Values.Any(other => other.Type == CardType.CtDefuse);
        StartActionTimer(canDefuse ? Rules.DrawBombWithDefuseDuration : Rules.DrawBombWithoutDefuseDuration, () => ExplodeBomb(hand));
        return true;
    }

    private void ExplodeBomb(Seated hand)
    {
        bomb = null;
        Eliminate(hand);
    }

    private Player FindPlayer(Seated seat) => Players.First(player => player.Uid == seat.Uid);

    private long FindNextPlayerUid(int seatNumber)
    {
        var living = RemainingPlayers.ToList();
        var step = info.RotationDirection ? 1 : -1;
        for (var at = seatNumber + step; ; at += step)
            if (living.Find(player => player.Number == (at % info.Players.Count + info.Players.Count) % info.Players.Count) is { } next)
                return next.Uid;
    }

    private void EndTurn()
    {
        var hand = info.Players[info.CurrentPlayerUid];
        if (--hand.RoundCount > 0) ContinueTurn(hand.Uid, Rules.TurnStartDuration);
        else BeginTurn(FindNextPlayerUid(hand.Number));
    }

    private void BeginTurn(long uid, int turns = 1)
    {
        foreach (var player in info.Players.Values) player.RoundCount = player.Uid == uid ? turns : 0;
        (bomb, isDefused, robbedUid, robberUid) = (null, false, 0, 0);
        ContinueTurn(uid, Rules.TurnStartDuration);
    }

    /// <summary>Gives a player time for another action. If the time runs out, a card is drawn for them.</summary>
    private void ContinueTurn(long uid, int seconds = 0)
    {
        info.CurrentPlayerUid = uid;
        StartActionTimer(seconds > 0 ? seconds : Rules.WaitNextOperationDuration, () => TryDrawForCurrentPlayer(fromBottom: false));
    }

    /// <summary>Starts the time limit for the next action, and sends the state of the round to everyone.</summary>
    private void StartActionTimer(int seconds, System.Action onTimeout)
    {
        isLookingAtCards = false;
        deadline?.Stop();
        info.OperationStartTime = Clock.Milliseconds;
        info.OperationEndTime = info.OperationStartTime + seconds * 1000L;
        deadline = RunAfter(TimeSpan.FromSeconds(seconds), onTimeout);
        PushState();
        ScheduleResidentMove();
    }
}
