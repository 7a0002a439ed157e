using Card = DefProto.BombCat.Types.Card;
using CardType = DefProto.BombCat.Types.CardType;
using Phase = DefProto.BombCat.Types.Phase;
using Seated = DefProto.BombCat.Types.Player;

namespace Server;

/// <summary>Plays Bomb Cat for residents. The more rounds the human players lose, the more carelessly the residents play.</summary>
public sealed partial class BombCatRoom
{
    private const float Danger = 0.2f;

    /// <summary>Highest probability that a resident fails to defuse a bomb.</summary>
    private const double MaxPanic = 0.7;

    private static readonly CardType[] Escapes = [
        CardType.CtSkip, CardType.CtForce2, CardType.CtForce, CardType.CtTurn, CardType.CtShuffle, CardType.CtDrawLast
    ];

    /// <summary>How carefully residents play, from 0 to 1. It depends on how often the human players have won lately.</summary>
    private double Carefulness => 0.3 + 0.15 * Server.Get<BombCats>().Strengths.GetLowestRating(Players);

    /// <summary>Whether all human players are out of the round. The residents then finish it quickly.</summary>
    private bool HasOnlyResidentsLeft => RemainingPlayers.All(seat => FindPlayer(seat) is Resident);

    private void ScheduleResidentMove()
    {
        var uid = robbedUid != 0 ? robbedUid : info.CurrentPlayerUid;
        if (info.Phase != Phase.Running || Players.FirstOrDefault(player => player.Uid == uid) is not Resident resident) return;
        var opened = info.OperationStartTime;
        RunAfter(TimeSpan.FromSeconds(HasOnlyResidentsLeft ? 0.6 : 1.4 + Random.NextDouble() * 1.8), () =>
        {
            // Do nothing if the game has moved on while the resident was thinking.
            if (info.OperationStartTime == opened && info.Phase == Phase.Running) PlayResidentMove(resident, info.Players[uid]);
        });
    }

    private void PlayResidentMove(Resident resident, Seated hand)
    {
        if (robbedUid == hand.Uid)
        {
            TryGiveCard(resident, ChooseCardToGive(hand));
            return;
        }
        if (bomb is not null)
        {
            if (isDefused) PutBombBack(resident, RandomPlace);
            else if (HasOnlyResidentsLeft || Random.NextDouble() < MaxPanic * (1 - Carefulness)) ExplodeBomb(hand);
            else if (hand.Cards.Values.FirstOrDefault(card => card.Type == CardType.CtDefuse) is { } defuse)
                TryPlayCard(resident, defuse.Id, 0);
            return;
        }
        if (!HasOnlyResidentsLeft && ChooseCardToPlay(hand) is { } chosen
            && TryPlayCard(resident, chosen.Id, ChooseTargetUid(hand, chosen.Type)))
            return;
        TryDrawCard(resident);
    }

    private Card? ChooseCardToPlay(Seated hand)
    {
        if (info.DrawBombPercent >= Danger && Random.NextDouble() < Carefulness)
            foreach (var type in Escapes)
                if (hand.Cards.Values.FirstOrDefault(card => card.Type == type) is { } escape) return escape;
        var tricks = hand.Cards.Values.Where(
            card => card.Type is CardType.CtRob or CardType.CtKnock or CardType.CtDetect or CardType.CtExchange).ToList();
        return tricks.Count > 0 && Random.Next(4) == 0 ? tricks[Random.Next(tricks.Count)] : null;
    }

    private long ChooseTargetUid(Seated hand, CardType type)
    {
        var others = RemainingPlayers.Where(
            other => other.Uid != hand.Uid && (type is not (CardType.CtRob or CardType.CtKnock) || other.Cards.Count > 0)).ToList();
        var residents = others.FindAll(other => FindPlayer(other) is Resident);
        if (residents.Count > 0 && Random.NextDouble() > Carefulness) others = residents;
        return others.Count > 0 ? others[Random.Next(others.Count)].Uid : 0;
    }
}
