namespace Server;

/// <summary>
/// What players have asked each other and nobody has answered yet. Each question ends once: by an answer, taken back, out of
/// time, when one of the two leaves or is taken up by something else, or by a newer one. Here alone it is decided whether one may ask
/// another.
/// </summary>
internal sealed class Invitations(ParkServer server) : Feature(server)
{
    /// <summary>Who has said no may mean "not now"; who says it again isn't asked by the same person for a while.</summary>
    private const int WeightOfNo = 3;

    /// <summary>To whoever was blocked, the other one is simply never free.</summary>
    public static readonly Refusal Blocked = Facilities.PlayerBusy;
    private static readonly Refusal TooSoon = new("OBE-315", "the player has been asked a moment ago");

    private readonly List<Invitation> open = [];

    /// <summary>Nobody is asked the same twice in one breath, and in the long run only so often by the same person.</summary>
    private readonly RateLimit<(long From, long To, Type What)> breaths = new(server.Clock, TimeSpan.FromSeconds(0.5), atOnce: 1);
    private readonly RateLimit<(long From, long To)> asked = new(server.Clock, TimeSpan.FromSeconds(8), atOnce: 6);

    /// <summary>Asks, if one may; what it replaces is taken back.</summary>
    /// <param name="patience">How long there is to answer.</param>
    /// <returns>Why nobody is asked; none when they are.</returns>
    public Refusal? Ask(Invitation invitation, TimeSpan patience)
    {
        if (Ask(invitation.From.Uid, invitation.To.Uid, invitation.GetType()) is { } refusal) return refusal;
        End(invitation.Replaces, InvitationEnd.Withdrawn, invitation.From);
        open.Add(invitation);
        Server.Clock.After(patience, () => End(invitation, InvitationEnd.Expired));
        return null;
    }

    /// <summary>The same for a question that others keep.</summary>
    /// <param name="what">Whose kind of question it is.</param>
    public Refusal? Ask(long from, long to, Type what)
    {
        if (Server.Get<PlayerInteractions>().BlockedWith(from).Contains(to)) return Blocked;
        if (!breaths.TryTake((from, to, what)) || !asked.TryTake((from, to))) return TooSoon;
        if (Server.Find(from) is { } player) Server.Get<Companions>().StopAvoiding(player);
        return null;
    }

    /// <summary>Somebody says no.</summary>
    public void Decline(Invitation invitation)
    {
        open.Remove(invitation);
        Decline(invitation.From.Uid, invitation.To.Uid);
        invitation.NotifyEnd(InvitationEnd.Declined, invitation.To);
        KeepResidentsAway(invitation);
    }

    /// <summary>The same for a question that others keep.</summary>
    public void Decline(long from, long to) => asked.AddUse((from, to), WeightOfNo);

    /// <summary>Somebody says "not yet": the question stands, and they may soon be asked again.</summary>
    public void Postpone(Invitation invitation) => asked.AddUse((invitation.From.Uid, invitation.To.Uid));

    public IEnumerable<T> GetOpen<T>() where T : Invitation => open.OfType<T>();

    public T? Find<T>(Predicate<T> condition) where T : Invitation => open.OfType<T>().FirstOrDefault(question => condition(question));

    public bool Has<T>(Predicate<T> condition) where T : Invitation => Find(condition) is not null;

    /// <summary>The question that is answered now; it no longer stands. None when it has ended before.</summary>
    public T? Take<T>(Predicate<T> condition) where T : Invitation
    {
        var found = Find(condition);
        if (found is not null) open.Remove(found);
        return found;
    }

    /// <summary>
    /// Somebody goes along with who has asked them. Nobody else who has called them waits any longer; those who meet them there see it.
    /// </summary>
    /// <param name="isMet">Whether who has asked this meets them by it as well.</param>
    public void AcceptInvitation<T>(T agreed, Predicate<T> isMet) where T : Invitation
    {
        open.Remove(agreed);
        Server.Get<Companions>().StopAvoiding(agreed.To);
        Server.Get<Relationships>().Strengthen(agreed.From.Uid, agreed.To.Uid, Relationship.Invited);
        foreach (var other in open.OfType<T>().Where(other => other.To == agreed.To).ToList())
            End(other, InvitationEnd.AcceptedOther, isMet(other) ? other.From : other.To);
    }

    /// <summary>Two go along with each other: what the one who agrees has asked the other is no longer open, and not refused.</summary>
    public void EndCounterInvitation(Invitation agreed)
    {
        Server.Get<Companions>().StopAvoiding(agreed.To);
        End(invitation => invitation.From == agreed.To && invitation.To == agreed.From, InvitationEnd.Busy, agreed.To);
    }

    public void End(Invitation invitation, InvitationEnd how, Player? by = null)
    {
        if (!open.Remove(invitation)) return;
        invitation.NotifyEnd(how, by);
        if (how is InvitationEnd.Expired or InvitationEnd.Withdrawn) KeepResidentsAway(invitation);
    }

    public void End(Predicate<Invitation> condition, InvitationEnd how, Player? by = null)
    {
        foreach (var invitation in open.FindAll(condition)) End(invitation, how, by);
    }

    /// <summary>Ends all that somebody has asked, or was asked, for the place where they are.</summary>
    public void EndSceneInvitations(Player player, InvitationEnd how) =>
        End(invitation => invitation.Scene is not null && Concerns(invitation, player), how, player);

    public override void OnLeaving(Scene scene, Player player) =>
        End(invitation => invitation.Scene == scene && Concerns(invitation, player), InvitationEnd.Left, player);

    public override void OnLogout(Player player) => End(invitation => Concerns(invitation, player), InvitationEnd.Left, player);

    /// <summary>Has residents leave a player alone who has refused or ignored the invitation of one of them.</summary>
    private void KeepResidentsAway(Invitation invitation)
    {
        if (invitation.From is Resident) Server.Get<Companions>().AvoidForAWhile(invitation.To);
    }

    private static bool Concerns(Invitation invitation, Player player) => invitation.From == player || invitation.To == player;
}
