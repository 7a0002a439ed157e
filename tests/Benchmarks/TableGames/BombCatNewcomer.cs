/*
 * Decides the moves of a simulated player from the latest state that the server pushed. A bomb in
 * the hand comes first, then an escape card if the next draw is risky, then perhaps some other
 * card, and otherwise a draw. The base class asks for a move only while CanAct holds, and collects
 * the waiting times after defeats.
 */
using Client;
using DefProto;
using Card = DefProto.BombCat.Types.Card;
using CardType = DefProto.BombCat.Types.CardType;
using Phase = DefProto.BombCat.Types.Phase;
using Seat = DefProto.BombCat.Types.Player;

namespace Benchmarks.TableGames;

/// <summary>A simulated new player in the bomb cat card game, who avoids drawing a card that is likely to be a bomb.</summary>
internal sealed class BombCatNewcomer : Newcomer
{
    private const float CautiousFrom = 0.2f;
    private const float EscapeFrom = 0.3f;

    private static readonly CardType[] EscapeCards = [CardType.CtSkip, CardType.CtTurn, CardType.CtForce, CardType.CtForce2];

    private SCBombCatInfoPush info = new();
    private double lostAt;

    public BombCatNewcomer() : base(SubGameType.BombCat) => AddPushHandler<SCBombCatInfoPush>("room.bombcat.info_push", push =>
    {
        var wasOut = IsOut;
        info = push;
        // Zero means that the player is still in. The time is set only when the player drops out,
        // so later pushes in the same round don't move it.
        if (!IsOut) lostAt = 0;
        else if (!wasOut) lostAt = Now;
    });

    protected override bool IsRunning => info.Phase == Phase.Running;

    /// <summary>
    /// StartTime is compared in milliseconds, while Now is in seconds.
    /// </summary>
    protected override bool CanAct => Now * 1000 >= info.StartTime && !IsOut && info.CurrentPlayerUid == Uid;

    protected override double ThinkingTime => 1.5 + Random.NextDouble() * 3;

    protected override double Result => OwnSeat!.Rank == 1 ? 1 : 0;

    private Seat? OwnSeat => info.Players.GetValueOrDefault(Uid);

    private bool IsOut => OwnSeat?.Result == Seat.Types.Result.Rlose;

    protected override void TakeNextAction()
    {
        var hand = OwnSeat!.Cards.Values.ToList();
        if (hand.Find(card => card.Type == CardType.CtBomb) is not null)
        {
            // Play a defuse card, or put the bomb back if it is already defused.
            if (hand.Find(card => card.Type == CardType.CtDefuse) is not { } defuse || !PlayCard(defuse))
                SendRequest<SCBombCatAction>("room.bombcat.action", new CSBombCatAction { DrawDeckIndex = Random.Next(2) == 0 ? 0 : -2 });
            return;
        }
        // Defuse cards are kept for the moment when a bomb is drawn.
        var tricks = hand.FindAll(card => card.Type != CardType.CtDefuse);
        // PlayCard comes last in the condition, so a card that gets no reply leads on to the next
        // choice instead of ending the move.
        if (info.DrawBombPercent > EscapeFrom && tricks.Find(card => EscapeCards.Contains(card.Type)) is { } escape && PlayCard(escape))
            return;
        if (tricks.Count > 0 && Random.NextDouble() < (info.DrawBombPercent > CautiousFrom ? 0.6 : 0.25)
            && PlayCard(tricks[Random.Next(tricks.Count)]))
            return;
        SendRequest<SCBombCatDraw>("room.bombcat.draw", new CSBombCatDraw());
    }

    protected override void RequestNextRound()
    {
        if (lostAt > 0) WatchingTimes.Add(Now - lostAt);
        SendRequest<SCBombCatAgain>("room.bombcat.again", new CSBombCatAgain { IsAgree = true });
    }

    private bool PlayCard(Card card)
    {
        // Each card is sent with a random opponent as its target. At least one opponent must still
        // be playing, or the index below fails.
        var others = info.Players.Values.Where(player => player.Uid != Uid && player.Result == Seat.Types.Result.Rplaying).ToList();
        return SendRequest<SCBombCatPlay>(
            "room.bombcat.play",
            new CSBombCatPlay { CardId = card.Id, TargetPlayerUid = others[Random.Next(others.Count)].Uid }) is not null;
    }
}
