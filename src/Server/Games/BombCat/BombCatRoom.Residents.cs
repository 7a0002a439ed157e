using Card = DefProto.BombCat.Types.Card;
using CardType = DefProto.BombCat.Types.CardType;
using Phase = DefProto.BombCat.Types.Phase;
using Seated = DefProto.BombCat.Types.Player;

namespace Server;

/// <summary>
/// How residents play: they save their tricks for when it gets hot, and tease each other more than the players. The more
/// rounds players lose, the more careless they get.
/// </summary>
public sealed partial class BombCatRoom
{
    private const float Danger = 0.2f;

    /// <summary>How often the most careless one can't find the scissors when a bomb ticks.</summary>
    private const double Panic = 0.7;

    private static readonly CardType[] Escapes = [
        CardType.CtSkip, CardType.CtForce2, CardType.CtForce, CardType.CtTurn, CardType.CtShuffle, CardType.CtDrawLast
    ];

    /// <summary>How often a resident thinks of a way out while there is time, 0 to 1.</summary>
    private double Care => 0.3 + 0.15 * Server.Get<BombCats>().Strengths.Of(Players);

    /// <summary>All players are out and look on: it is brought to an end.</summary>
    private bool IsAmongResidents => Living.All(seat => Find(seat) is Resident);

    private void LetResidentsPlay()
    {
        var uid = robbed != 0 ? robbed : info.CurrentPlayerUid;
        if (info.Phase != Phase.Running || Players.FirstOrDefault(player => player.Uid == uid) is not Resident resident) return;
        var opened = info.OperationStartTime;
        After(TimeSpan.FromSeconds(IsAmongResidents ? 0.6 : 1.4 + Random.NextDouble() * 1.8), () =>
        {
            // Somebody else was quicker, or the time was up.
            if (info.OperationStartTime == opened && info.Phase == Phase.Running) Move(resident, info.Players[uid]);
        });
    }

    private void Move(Resident resident, Seated hand)
    {
        if (robbed == hand.Uid)
        {
            HandOver(resident, ChooseGiven(hand));
            return;
        }
        if (bomb is not null)
        {
            if (isDefused) PutBack(resident, Random_);
            else if (IsAmongResidents || Random.NextDouble() < Panic * (1 - Care)) Explode(hand);
            else if (hand.Cards.Values.FirstOrDefault(card => card.Type == CardType.CtDefuse) is { } defuse) Play(resident, defuse.Id, 0);
            return;
        }
        if (!IsAmongResidents && Choose(hand) is { } chosen && Play(resident, chosen.Id, PickTarget(hand, chosen.Type))) return;
        Draw(resident);
    }

    private Card? Choose(Seated hand)
    {
        if (info.DrawBombPercent >= Danger && Random.NextDouble() < Care)
            foreach (var type in Escapes)
                if (hand.Cards.Values.FirstOrDefault(card => card.Type == type) is { } escape) return escape;
        var tricks = hand.Cards.Values.Where(
            card => card.Type is CardType.CtRob or CardType.CtKnock or CardType.CtDetect or CardType.CtExchange).ToList();
        return tricks.Count > 0 && Random.Next(4) == 0 ? tricks[Random.Next(tricks.Count)] : null;
    }

    private long PickTarget(Seated hand, CardType type)
    {
        var others = Living.Where(
            other => other.Uid != hand.Uid && (type is not (CardType.CtRob or CardType.CtKnock) || other.Cards.Count > 0)).ToList();
        var friends = others.FindAll(other => Find(other) is Resident);
        if (friends.Count > 0 && Random.NextDouble() > Care) others = friends;
        return others.Count > 0 ? others[Random.Next(others.Count)].Uid : 0;
    }
}
