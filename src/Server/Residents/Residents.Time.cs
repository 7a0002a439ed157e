namespace Server;

/// <summary>Decides which residents are available, so that they aren't called away from a player.</summary>
public sealed partial class Residents
{
    private static readonly TimeSpan MaxAnswerTime = TimeSpan.FromSeconds(4);

    /// <summary>
    /// Returns whether a resident is available to these players. Only for their partner, residents interrupt a conversation or a ride, or
    /// break a promise to someone else.
    /// </summary>
    public bool IsAvailable(Resident resident, params IEnumerable<Player> company)
    {
        return (!resident.IsOccupied || (FindRideWithoutPlayers(resident) is not null && IsWithPartner()))
            && !resident.IsAwaited
            && (resident.PromisedPlayer is null || company.Contains(resident.PromisedPlayer) || IsWithPartner())
            && (!Server.Get<VoiceChannels>().IsTalkingToOthers(resident, company) || IsWithPartner())
            && !Server.Get<Contests>().MustResidentStay(resident, company)
            && !Server.Get<WoodsResidents>().IsNewcomer(resident);

        bool IsWithPartner() =>
            Server.Get<Couples>().FindPartner(resident.Uid) is { } partner && company.Any(player => player.Uid == partner.Uid);
    }

    /// <summary>Makes a resident available to a player. If that's impossible, returns false, and tells the player why.</summary>
    internal bool TryMakeResidentAvailable(Player player, Resident resident)
    {
        if (IsAvailable(resident, player))
        {
            LeaveRide(resident);
            return true;
        }
        ExplainAbsence(player, resident);
        return false;
    }

    /// <summary>Takes a resident off their ride, unless they share it with a player.</summary>
    internal void LeaveRide(Resident resident) => FindRideWithoutPlayers(resident)?.RemovePlayer(resident.Scene!, resident);

    /// <summary>Returns a resident's ride, or null if there is none or a human player is on it.</summary>
    private Ride? FindRideWithoutPlayers(Resident resident) =>
        resident is { Occupation: Ride ride, Scene.IsPublic: true }
            && Server.Get<PlayerInteractions>().FindPlayersSharingActivity(resident).All(mate => mate is Resident)
            ? ride
            : null;

    /// <summary>Makes a resident stop, turn to a player who has asked them something, and answer after a moment.</summary>
    internal void AnswerAfterMoment(Resident resident, Player player, Action answer)
    {
        (resident.Goal, resident.Errand) = (null, null);
        DelayNextDecision(resident, MaxAnswerTime);
        if (resident.Scene == player.Scene) FacePoint(resident, player.Position);
        Server.Clock.RunAfter(MaxAnswerTime * (0.4 + Server.Random.NextDouble() / 2), answer);
    }

    /// <summary>
    /// Returns whether a resident would join these players without being asked. Residents stay with a partner who is in the same scene, and
    /// avoid players who have blocked them.
    /// </summary>
    internal bool WouldJoinUnasked(Resident resident, params IEnumerable<Player> company) =>
        IsAvailable(resident, company)
            && (Server.Get<Couples>().FindPartner(resident.Uid) is not { } partner
                || Server.Find(partner.Uid) is not { } player
                || player.Scene != resident.Scene
                || company.Contains(player))
            && !company.Any(player => Server.Get<PlayerInteractions>().FindPlayersBlockedEitherWay(player).Contains(resident.Uid));

    /// <summary>Returns whether a resident can be sent on an errand. Residents who wait for players in one area can't.</summary>
    internal bool IsIdle(Resident resident, params IEnumerable<Player> company) =>
        resident is { Errand: null } or { IsErrandOptional: true }
            && !(resident.IsPosted && resident.Scene is { HasHumanPlayers: true })
            && WouldJoinUnasked(resident, company);

    /// <summary>Returns the residents in a scene who can be sent on an errand.</summary>
    internal IEnumerable<Resident> FindIdleResidents(Scene scene, params IEnumerable<Player> company) =>
        scene.Players.OfType<Resident>().Where(resident => IsIdle(resident, company));

    /// <summary>
    /// Chooses a resident for an empty seat in a mini-game, preferably one who has promised to come. Creates a new one if none is
    /// available.
    /// </summary>
    internal Resident ChooseResidentForMiniGame(IEnumerable<Player> seatedPlayers)
    {
        var company = seatedPlayers.ToList();
        var (isHidden, looks) = (CreateHiddenFilter(), company.ConvertAll(other => other.CreatePlayerMessage().Avatar));
        var free = all.FindAll(resident => !company.Contains(resident) && !isHidden(resident)
            && (IsIdle(resident, company) || HasPromised(resident) && IsAvailable(resident, company)));
        if (free.Count == 0) return CreateVisitor();
        Predicate<Resident>[] preferences =
        [
            HasPromised, resident => resident.Scene is not { HasHumanPlayers: true }, resident => !resident.IsPosted,
            resident => !looks.Contains(resident.CreatePlayerMessage().Avatar),
        ];
        foreach (var preference in preferences)
            if (free.FindAll(preference) is { Count: > 0 } better) free = better;
        var chosen = free[Server.Random.Next(free.Count)];
        Server.Get<Scenes>().Leave(chosen);
        return chosen;

        bool HasPromised(Resident resident) => resident.PromisedPlayer is { } host && company.Contains(host);
    }

    /// <summary>
    /// Takes a resident out of their scene to join a group of players. Returns null if the resident isn't available, and tells the players
    /// why.
    /// </summary>
    internal Resident? TryCallResident(Resident resident, params IReadOnlyCollection<Player> company)
    {
        if (IsAvailable(resident, company))
        {
            Server.Get<Scenes>().Leave(resident);
            return resident;
        }
        foreach (var player in company) ExplainAbsence(player, resident);
        return null;
    }

    /// <summary>
    /// Tells only the player why a resident isn't available. In the chat, the player could disturb everyone in the scene.
    /// </summary>
    private void ExplainAbsence(Player player, Resident resident) =>
        Notices.ShowToast(player, $"{resident.Name}{Server.Get<Whereabouts>().GetExcuse(resident, player)}，这会儿来不了");
}
