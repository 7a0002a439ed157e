using DefProto;

namespace Server;

/// <summary>Lets residents reply to what players write in a scene's chat.</summary>
public sealed class SmallTalk(ParkServer server) : Feature(server)
{
    private const float Earshot = 8;

    /// <summary>Maximum distance at which a resident answers a question that isn't addressed to anyone, in units.</summary>
    private const float CallingRange = 40;

    /// <summary>How long a resident keeps listening to a player after answering them.</summary>
    private static readonly TimeSpan ListeningTime = TimeSpan.FromMinutes(1);

    /// <summary>The resident who last answered each player, and when they stop listening. The keys are the players' uids.</summary>
    private readonly Dictionary<long, (Resident Listener, DateTimeOffset Until)> conversations = [];

    public override void OnLogout(Player player) => conversations.Remove(player.Uid);

    /// <summary>Makes a resident answer a player's chat message if it's meant for them.</summary>
    internal void LetResidentAnswer(Player player, string text)
    {
        if (player is Resident || player.Scene is not { } scene || Server.Get<Contests>().TryAnswerRequest(player, text)) return;
        if (FindAddressedResident(scene, player, text) is not { } resident) return;
        var conversation = Server.Get<ResidentReplies>();
        var isListening = resident == FindResidentListeningTo(player) || conversation.IsResidentAddressed(player, resident, text)
            || Server.Get<PlayerInteractions>().FindCompanions(player).Contains(resident);
        var answers = conversation.FindAnswers(player, resident, text, isListening);
        if (answers.Length == 0) return;
        conversations[player.Uid] = (resident, Server.Clock.Now + ListeningTime);
        var answer = string.Format(conversation.ChooseAnswer(player, answers), player.Name);
        Server.Clock.RunAfter(TimeSpan.FromSeconds(1.5 + 2 * Server.Random.NextDouble()), () =>
        {
            if (resident.Scene == scene && player.Scene == scene)
                Server.Get<Chat>().Say(resident, answer, CSSceneChat.Types.Type.Scene, addressee: player);
        });
    }

    /// <summary>Returns the resident who is in conversation with a player, or null if the conversation has ended.</summary>
    internal Resident? FindResidentListeningTo(Player player) =>
        conversations.TryGetValue(player.Uid, out var talk) && talk.Until > Server.Clock.Now ? talk.Listener : null;

    /// <summary>
    /// Returns the resident to whom a message is addressed, or null. Residents addressed by name come first, then the player's companions,
    /// then residents nearby.
    /// </summary>
    private Resident? FindAddressedResident(Scene scene, Player player, string text)
    {
        var residents = Server.Get<Residents>().All.Where(resident => resident.Scene == scene).ToList();
        var named = residents.FindAll(resident => text.Contains(resident.Name, StringComparison.Ordinal));
        if (residents.Find(resident => Server.Get<ResidentReplies>().IsResidentAddressed(player, resident, text)) is { } called)
            return called;
        // While players chat with each other, residents usually answer only if they are mentioned by name.
        var isInTalk = Server.Get<Chat>().HasRecentlyChattedWithPlayers(player);
        if (isInTalk && Server.Get<Facilities>().FindRide(scene, player) is null) return named.FirstOrDefault();
        var companions = Server.Get<PlayerInteractions>().FindCompanions(player);
        if (isInTalk && companions.Any(other => other is not Resident)) return named.FirstOrDefault();
        var partner = Server.Get<Couples>().FindPartner(player.Uid)?.Uid;
        if (companions.OfType<Resident>().Where(residents.Contains).MaxBy(mate => mate.Uid == partner) is { } friend) return friend;
        var near = residents.FindAll(resident => Distance(resident) < Earshot);
        if (near.Count > 0)
            return near.Find(resident => resident == FindResidentListeningTo(player)) ?? near[Server.Random.Next(near.Count)];
        if (named.Count > 0) return named[0];
        return Phrases.IsQuestion(text) ? residents.Where(resident => Distance(resident) < CallingRange).MinBy(Distance) : null;

        float Distance(Resident resident) => Vector3.Distance(resident.Position, player.Position);
    }
}
