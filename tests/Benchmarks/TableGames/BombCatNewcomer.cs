using Client;
using DefProto;
using Card = DefProto.BombCat.Types.Card;
using CardType = DefProto.BombCat.Types.CardType;
using Phase = DefProto.BombCat.Types.Phase;
using Seat = DefProto.BombCat.Types.Player;

namespace Benchmarks.TableGames;

/// <summary>
/// A simulated new player in the bomb cat card game, who mostly draws cards, but avoids it when the next card is probably a bomb.
/// </summary>
internal sealed class BombCatNewcomer : Newcomer
{
    private const float Fear = 0.2f;
    private const float Fright = 0.3f;

    private static readonly CardType[] Escapes = [CardType.CtSkip, CardType.CtTurn, CardType.CtForce, CardType.CtForce2];

    private SCBombCatInfoPush info = new();
    private double lost;

    public BombCatNewcomer() : base(SubGameType.BombCat) => Hear<SCBombCatInfoPush>("room.bombcat.info_push", push =>
    {
        var wasOut = IsOut;
        info = push;
        if (!IsOut) lost = 0;
        else if (!wasOut) lost = Now;
    });

    protected override bool IsRunning => info.Phase == Phase.Running;

    protected override bool MayAct => Now * 1000 >= info.StartTime && !IsOut && info.CurrentPlayerUid == Uid;

    protected override double ThinkingTime => 1.5 + Random.NextDouble() * 3;

    protected override double Result => Own!.Rank == 1 ? 1 : 0;

    private Seat? Own => info.Players.GetValueOrDefault(Uid);

    private bool IsOut => Own?.Result == Seat.Types.Result.Rlose;

    protected override void Act()
    {
        var hand = Own!.Cards.Values.ToList();
        if (hand.Find(card => card.Type == CardType.CtBomb) is not null)
        {
            // Put the defused bomb back on top of the deck or in a random place.
            if (hand.Find(card => card.Type == CardType.CtDefuse) is not { } defuse || !Play(defuse))
                Ask<SCBombCatAction>("room.bombcat.action", new CSBombCatAction { DrawDeckIndex = Random.Next(2) == 0 ? 0 : -2 });
            return;
        }
        var tricks = hand.FindAll(card => card.Type != CardType.CtDefuse);
        if (info.DrawBombPercent > Fright && tricks.Find(card => Escapes.Contains(card.Type)) is { } escape && Play(escape)) return;
        if (tricks.Count > 0 && Random.NextDouble() < (info.DrawBombPercent > Fear ? 0.6 : 0.25) && Play(tricks[Random.Next(tricks.Count)]))
            return;
        Ask<SCBombCatDraw>("room.bombcat.draw", new CSBombCatDraw());
    }

    protected override void GoOn()
    {
        if (lost > 0) Watched.Add(Now - lost);
        Ask<SCBombCatAgain>("room.bombcat.again", new CSBombCatAgain { IsAgree = true });
    }

    private bool Play(Card card)
    {
        var others = info.Players.Values.Where(player => player.Uid != Uid && player.Result == Seat.Types.Result.Rplaying).ToList();
        return Ask<SCBombCatPlay>(
            "room.bombcat.play",
            new CSBombCatPlay { CardId = card.Id, TargetPlayerUid = others[Random.Next(others.Count)].Uid }) is not null;
    }
}
