using DefProto;

namespace Server;

/// <summary>Residents answer players who say something near them.</summary>
public sealed class SmallTalk(ParkServer server) : Feature(server)
{
    private const float Earshot = 8;

    /// <summary>
    /// Everybody in a scene reads what is said there: whoever asks with nobody at their side is answered from farther away.
    /// </summary>
    private const float CallingRange = 40;

    /// <summary>So long they go on listening to whom they have answered.</summary>
    private static readonly TimeSpan Attention = TimeSpan.FromMinutes(1);

    /// <summary>Who has answered a player last, and until when they listen.</summary>
    private readonly Dictionary<long, (Resident Listener, DateTimeOffset Until)> talks = [];

    public override void OnLogout(Player player) => talks.Remove(player.Uid);

    /// <summary>Lets the resident who is meant answer after a moment, if they have something to say about it.</summary>
    internal void Hear(Player player, string text)
    {
        if (player is Resident || player.Scene is not { } scene || Server.Get<Contests>().Hear(player, text)) return;
        if (FindMeant(scene, player, text) is not { } resident) return;
        var conversation = Server.Get<ResidentReplies>();
        var isListening = resident == ListenerOf(player) || conversation.Calls(player, resident, text)
            || Server.Get<PlayerInteractions>().CompanionsOf(player).Contains(resident);
        var answers = conversation.Answer(player, resident, text, isListening);
        if (answers.Length == 0) return;
        talks[player.Uid] = (resident, Server.Clock.Now + Attention);
        var answer = string.Format(conversation.Choose(player, answers), player.Name);
        Server.Clock.After(TimeSpan.FromSeconds(1.5 + 2 * Server.Random.NextDouble()), () =>
        {
            if (resident.Scene == scene && player.Scene == scene) Server.Get<Chat>().Say(resident, answer, CSSceneChat.Types.Type.Scene);
        });
    }

    /// <summary>The resident with whom a player talks; none when they have said nothing for a while.</summary>
    internal Resident? ListenerOf(Player player) =>
        talks.TryGetValue(player.Uid, out var talk) && talk.Until > Server.Clock.Now ? talk.Listener : null;

    /// <summary>
    /// Whoever is called by name, then who is with the player, first of all their partner, then who is near, first of all who has just
    /// answered them, and then who is spoken of.
    /// </summary>
    private Resident? FindMeant(Scene scene, Player player, string text)
    {
        var all = Server.Get<Residents>().All.Where(resident => resident.Scene == scene).ToList();
        var named = all.FindAll(resident => text.Contains(resident.Name, StringComparison.Ordinal));
        if (all.Find(resident => Server.Get<ResidentReplies>().Calls(player, resident, text)) is { } called) return called;
        // Whom other guests can hear means them, unless a ride has taken them away from each other.
        var isInTalk = Server.Get<Chat>().IsInTalk(player);
        if (isInTalk && Server.Get<Facilities>().FindRide(scene, player) is null) return named.FirstOrDefault();
        var company = Server.Get<PlayerInteractions>().CompanionsOf(player);
        if (isInTalk && company.Any(other => other is not Resident)) return named.FirstOrDefault();
        var partner = Server.Get<Couples>().FindPartner(player.Uid)?.Uid;
        if (company.OfType<Resident>().Where(all.Contains).MaxBy(mate => mate.Uid == partner) is { } friend) return friend;
        var near = all.FindAll(resident => Distance(resident) < Earshot);
        if (near.Count > 0) return near.Find(resident => resident == ListenerOf(player)) ?? near[Server.Random.Next(near.Count)];
        if (named.Count > 0) return named[0];
        return Phrases.IsQuestion(text) ? all.Where(resident => Distance(resident) < CallingRange).MinBy(Distance) : null;

        float Distance(Resident resident) => Vector3.Distance(resident.Position, player.Position);
    }
}
