using DefProto;
using Action = DefProto.SCBombCatInfoPush.Types.OperationAction;
using Card = DefProto.BombCat.Types.Card;
using CardType = DefProto.BombCat.Types.CardType;
using Phase = DefProto.BombCat.Types.Phase;
using Result = DefProto.BombCat.Types.Player.Types.Result;
using Seated = DefProto.BombCat.Types.Player;

namespace Server;

/// <summary>Whose turn it is, and what each card does.</summary>
public sealed partial class BombCatRoom
{
    private const int SeenCards = 3;

    /// <summary>For so many seconds a card's picture lies over everybody's table.</summary>
    private const int PictureTime = 3;
    private const int Random_ = -2;
    private const int Bottom = -1;

    /// <summary>The bomb that the present player holds, until it is put back or goes off.</summary>
    private Card? bomb;
    private bool isDefused;

    /// <summary>The present player looks at the next cards.</summary>
    private bool isLooking;

    /// <summary>Who has to hand a card over, to whom; 0 for nobody.</summary>
    private long robbed;
    private long robber;

    /// <summary>The card that somebody has to answer: a rob, or a way out.</summary>
    private SCBombCatInfoPush.Types.OperationPlay? asked;

    internal bool Draw(Player player) => CanAct(player) && DrawFrom(fromBottom: false);

    internal bool Play(Player player, long cardId, long targetUid)
    {
        if (!MayPlay(player, cardId, out var hand, out var card)) return false;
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
        Effect(card.Type, hand, target);
        return true;
    }

    internal bool HandOver(Player player, long cardId)
    {
        if (player.Uid != robbed || !info.Players[robbed].Cards.Remove(cardId, out var card)) return false;
        info.Players[robber].Cards.Add(cardId, card);
        info.RobChoose = new SCBombCatInfoPush.Types.OperationRobChoose
        {
            RobPlayerUid = robber,
            BeRobedPlayerUid = robbed,
            CardId = cardId
        };
        var next = robber;
        robbed = robber = 0;
        GoOn(next);
        return true;
    }

    /// <summary>Whoever has looked at the next cards has all their time for the turn after it; whoever holds a bomb puts it back.</summary>
    internal void Act(Player player, int index)
    {
        if (isLooking && info.CurrentPlayerUid == player.Uid) GoOn(player.Uid);
        else PutBack(player, index);
    }

    /// <summary>Where the bomb goes: counted from the top, or to the bottom, or anywhere.</summary>
    private void PutBack(Player player, int index)
    {
        if (bomb is not { } held || !isDefused || info.CurrentPlayerUid != player.Uid) return;
        var place = index switch
        {
            Bottom => deck.Count,
            >= 0 => Math.Min(index, deck.Count),
            _ => Random.Next(deck.Count + 1),
        };
        deck.Insert(place, held);
        info.Players[player.Uid].Cards.Remove(held.Id);
        info.Action = new Action { CardId = info.DiscardLastCard?.Id ?? 0, ActionPlayerUid = player.Uid, DrawDeckIndex = index };
        (bomb, isDefused) = (null, false);
        EndTurn();
    }

    /// <summary>Nobody gives their way out away as long as they have something else.</summary>
    private static long ChooseGiven(Seated hand) => hand.Cards.Values.OrderBy(card => card.Type == CardType.CtDefuse).First().Id;

    private bool CanAct(Player player) =>
        info.Phase == Phase.Running
            && info.CurrentPlayerUid == player.Uid
            && bomb is null
            && robbed == 0
            && Clock.Milliseconds >= info.StartTime;

    /// <summary>Who holds a bomb may do nothing but defuse it.</summary>
    private bool MayPlay(Player player, long cardId, out Seated hand, out Card card)
    {
        card = null!;
        if (!info.Players.TryGetValue(player.Uid, out hand!) || !hand.Cards.TryGetValue(cardId, out card!)) return false;
        return card.Type switch
        {
            CardType.CtBomb => false,
            CardType.CtDefuse => bomb is not null && !isDefused && info.CurrentPlayerUid == player.Uid,
            _ => CanAct(player),
        };
    }

    private void Effect(CardType type, Seated hand, Seated? target)
    {
        switch (type)
        {
            case CardType.CtDefuse:
                isDefused = true;
                asked = info.Play;
                Wait(Rules.RestoreBombDuration, () => PutBack(Find(hand), Random_));
                break;
            case CardType.CtSee:
                info.Play.Cards.Add(deck.Take(SeenCards));
                GoOn(hand.Uid);
                isLooking = true;
                break;
            case CardType.CtDetect:
                info.Play.DrawDeckIndex = Math.Max(deck.FindIndex(card => card.Type == CardType.CtBomb), 0);
                GoOn(hand.Uid, Rules.WaitNextOperationDuration + PictureTime);
                break;
            case CardType.CtRob:
                (robber, robbed) = (hand.Uid, target!.Uid);
                asked = info.Play;
                Wait(Rules.RobChooseDuration, () => HandOver(Find(target), ChooseGiven(target)));
                break;
            case CardType.CtForce or CardType.CtForce2:
                hand.RoundCount = 0;
                BeginTurn(target!.Uid, type == CardType.CtForce ? 1 : 2);
                break;
            case CardType.CtShuffle:
                Shuffle();
                GoOn(hand.Uid);
                break;
            case CardType.CtSkip:
                EndTurn();
                break;
            case CardType.CtTurn:
                info.RotationDirection = !info.RotationDirection;
                EndTurn();
                break;
            case CardType.CtDrawLast:
                DrawFrom(fromBottom: true);
                break;
            case CardType.CtExchange:
                var (mine, theirs) = (hand.Cards.Clone(), target!.Cards.Clone());
                hand.Cards.Clear();
                hand.Cards.Add(theirs);
                target.Cards.Clear();
                target.Cards.Add(mine);
                GoOn(hand.Uid, Rules.WaitNextOperationDuration + PictureTime);
                break;
            case CardType.CtKnock:
                var lost = target!.Cards.Keys.ElementAt(Random.Next(target.Cards.Count));
                info.Play.TargetCardId = lost;
                info.DiscardLastCard = target.Cards[lost];
                target.Cards.Remove(lost);
                GoOn(hand.Uid, Rules.WaitNextOperationDuration + PictureTime);
                break;
        }
    }

    private bool DrawFrom(bool fromBottom)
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
        Wait(canDefuse ? Rules.DrawBombWithDefuseDuration : Rules.DrawBombWithoutDefuseDuration, () => Explode(hand));
        return true;
    }

    private void Explode(Seated hand)
    {
        bomb = null;
        Lose(hand);
    }

    private Player Find(Seated seat) => Players.First(player => player.Uid == seat.Uid);

    private long Next(int number)
    {
        var living = Living.ToList();
        var step = info.RotationDirection ? 1 : -1;
        for (var at = number + step; ; at += step)
            if (living.Find(player => player.Number == (at % info.Players.Count + info.Players.Count) % info.Players.Count) is { } next)
                return next.Uid;
    }

    private void EndTurn()
    {
        var hand = info.Players[info.CurrentPlayerUid];
        if (--hand.RoundCount > 0) GoOn(hand.Uid, Rules.TurnStartDuration);
        else BeginTurn(Next(hand.Number));
    }

    private void BeginTurn(long uid, int turns = 1)
    {
        foreach (var player in info.Players.Values) player.RoundCount = player.Uid == uid ? turns : 0;
        (bomb, isDefused, robbed, robber) = (null, false, 0, 0);
        GoOn(uid, Rules.TurnStartDuration);
    }

    /// <summary>The same player may do something more; in the end they draw.</summary>
    private void GoOn(long uid, int seconds = 0)
    {
        info.CurrentPlayerUid = uid;
        Wait(seconds > 0 ? seconds : Rules.WaitNextOperationDuration, () => DrawFrom(fromBottom: false));
    }

    /// <summary>Opens the time for whatever is to be done now, and tells everybody.</summary>
    private void Wait(int seconds, System.Action late)
    {
        isLooking = false;
        deadline?.Stop();
        info.OperationStartTime = Clock.Milliseconds;
        info.OperationEndTime = info.OperationStartTime + seconds * 1000L;
        deadline = After(TimeSpan.FromSeconds(seconds), late);
        PushState();
        LetResidentsPlay();
    }
}
