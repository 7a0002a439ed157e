namespace Server;

/// <summary>Manages open invitations, and prevents players from sending too many.</summary>
internal sealed class Invitations(ParkServer server) : Feature(server)
{
    /// <summary>After being declined, an inviter has to wait as if they had sent this many more invitations.</summary>
    private const int DeclineWeight = 3;

    /// <summary>
    /// Blocked players get the same refusal as if the other player were busy, so that they can't tell that they are blocked.
    /// </summary>
    public static readonly Refusal Blocked = Facilities.PlayerBusy;
    private static readonly Refusal TooSoon = new("OBE-315", "the player has been asked a moment ago");

    private readonly List<Invitation> open = [];

    /// <summary>Prevents players from sending the same invitation twice within half a second.</summary>
    private readonly RateLimit<(long From, long To, Type What)> repeatLimit = new(server.Clock, TimeSpan.FromSeconds(0.5), atOnce: 1);
    private readonly RateLimit<(long From, long To)> pairLimit = new(server.Clock, TimeSpan.FromSeconds(8), atOnce: 6);

    /// <summary>
    /// Limits how often strangers can invite players from elsewhere, because these players don't see them, and couldn't block them.
    /// </summary>
    private readonly SharedLimit strangerLimit =
        new(server.Clock, TimeSpan.FromMinutes(5), playerAtOnce: 2, TimeSpan.FromMinutes(1), sharedAtOnce: 10);

    /// <summary>Adds an invitation, which may replace earlier ones. Returns why it was refused, or null if it was added.</summary>
    /// <param name="timeout">How long the invitee has to answer.</param>
    public Refusal? RequestInvitation(Invitation invitation, TimeSpan timeout)
    {
        if (CheckCanInvite(invitation.From.Uid, invitation.To.Uid, invitation.GetType()) is { } refusal) return refusal;
        End(invitation.Replaces, InvitationEnd.Withdrawn, invitation.From);
        open.Add(invitation);
        invitation.Expiry = Server.Clock.RunAfter(timeout, () => End(invitation, InvitationEnd.Expired));
        return null;
    }

    /// <summary>Returns why a player can't invite someone now, or null if they can. Each allowed call counts as an invitation.</summary>
    /// <param name="invitationType">The type of the invitation, or of the feature to which it belongs.</param>
    public Refusal? CheckCanInvite(long inviterUid, long inviteeUid, Type invitationType)
    {
        if (Server.Get<PlayerInteractions>().FindPlayersBlockedEitherWay(inviterUid).Contains(inviteeUid)) return Blocked;
        if (!repeatLimit.TryUse((inviterUid, inviteeUid, invitationType)) || !pairLimit.TryUse((inviterUid, inviteeUid))) return TooSoon;
        if (Server.Find(inviterUid) is { IsStranger: true } stranger && Server.Find(inviteeUid) is { } invitee
            && !AreTogether(stranger, invitee)
            && Server.Get<Relationships>().GetRelationship(stranger, invitee) == Relationship.None
            && !strangerLimit.TryUse(stranger))
            return TooSoon;
        if (Server.Find(inviterUid) is { } player) Server.Get<Companions>().LetResidentsFollow(player);
        return null;
    }

    private bool AreTogether(Player first, Player second) => first.Scene is { } scene
        ? scene == second.Scene : Server.Get<Lobbies>().Find(first) is { } lobby && lobby == Server.Get<Lobbies>().Find(second);

    public void Decline(Invitation invitation)
    {
        Remove(invitation);
        CountDecline(invitation.From.Uid, invitation.To.Uid);
        invitation.NotifyEnd(InvitationEnd.Declined, invitation.To);
        KeepResidentsAwayFromInvitee(invitation);
    }

    /// <summary>Counts a declined invitation, so that the inviter can't ask too often.</summary>
    public void CountDecline(long inviterUid, long inviteeUid) => pairLimit.AddUse((inviterUid, inviteeUid), DeclineWeight);

    /// <summary>Called when an invitee wants to answer later. The invitation stays open.</summary>
    public void Postpone(Invitation invitation) => pairLimit.AddUse((invitation.From.Uid, invitation.To.Uid));

    public IEnumerable<T> GetOpen<T>() where T : Invitation => open.OfType<T>();

    public T? Find<T>(Predicate<T> condition) where T : Invitation => open.OfType<T>().FirstOrDefault(invitation => condition(invitation));

    public bool Has<T>(Predicate<T> condition) where T : Invitation => Find(condition) is not null;

    /// <summary>Removes and returns an invitation that meets a condition, or returns null if there is none.</summary>
    public T? FindAndRemove<T>(Predicate<T> condition) where T : Invitation
    {
        var found = Find(condition);
        if (found is not null) Remove(found);
        return found;
    }

    /// <summary>Accepts an invitation, and ends the invitee's others of the same type.</summary>
    /// <param name="isMet">Returns whether another inviter will meet the invitee anyway, and doesn't need to be notified.</param>
    public void AcceptInvitation<T>(T accepted, Predicate<T> isMet) where T : Invitation
    {
        Remove(accepted);
        Server.Get<Companions>().LetResidentsFollow(accepted.To);
        Server.Get<Relationships>().StrengthenRelationship(accepted.From.Uid, accepted.To.Uid, Relationship.Invited);
        foreach (var other in open.OfType<T>().Where(other => other.To == accepted.To).ToList())
            End(other, InvitationEnd.AcceptedOther, isMet(other) ? other.From : other.To);
    }

    /// <summary>When two players have invited each other and one accepts, ends the other invitation.</summary>
    public void EndCounterInvitation(Invitation accepted)
    {
        Server.Get<Companions>().LetResidentsFollow(accepted.To);
        End(invitation => invitation.From == accepted.To && invitation.To == accepted.From, InvitationEnd.Busy, accepted.To);
    }

    public void End(Invitation invitation, InvitationEnd reason, Player? endedBy = null)
    {
        if (!Remove(invitation)) return;
        invitation.NotifyEnd(reason, endedBy);
        if (reason is InvitationEnd.Expired or InvitationEnd.Withdrawn) KeepResidentsAwayFromInvitee(invitation);
    }

    public void End(Predicate<Invitation> condition, InvitationEnd reason, Player? endedBy = null)
    {
        foreach (var invitation in open.FindAll(condition)) End(invitation, reason, endedBy);
    }

    /// <summary>Ends all invitations between two players.</summary>
    internal void EndBetween(Player player, Player other) =>
        End(invitation => IsFromOrTo(invitation, player) && IsFromOrTo(invitation, other), InvitationEnd.Left, player);

    /// <summary>Ends all invitations that a player has sent or received in the current scene.</summary>
    public void EndSceneInvitations(Player player, InvitationEnd reason) =>
        End(invitation => invitation.Scene is not null && IsFromOrTo(invitation, player), reason, player);

    public override void OnLeaving(Scene scene, Player player) =>
        End(invitation => invitation.Scene == scene && IsFromOrTo(invitation, player), InvitationEnd.Left, player);

    public override void OnLogout(Player player) => End(invitation => IsFromOrTo(invitation, player), InvitationEnd.Left, player);

    /// <summary>Removes an open invitation. Returns false if it has already ended.</summary>
    private bool Remove(Invitation invitation)
    {
        invitation.Expiry?.Stop();
        return open.Remove(invitation);
    }

    /// <summary>Makes residents leave a player alone for a while if the player has declined or ignored a resident's invitation.</summary>
    private void KeepResidentsAwayFromInvitee(Invitation invitation)
    {
        if (invitation.From is Resident) Server.Get<Companions>().KeepResidentsAway(invitation.To);
    }

    private static bool IsFromOrTo(Invitation invitation, Player player) => invitation.From == player || invitation.To == player;
}
