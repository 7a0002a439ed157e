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

    /// <summary>Lets a resident nearby answer after a moment, if they have something to say about it.</summary>
    internal void Hear(Player player, string text)
    {
        if (player is Resident || player.Scene is not { } scene || Server.Get<Contests>().Hear(player, text)) return;
        var all = scene.Players.OfType<Resident>().OrderBy(Distance).ToList();
        // Whom other guests can hear means them, or calls somebody by name.
        var called = all.Find(resident => text.Contains(resident.Name, StringComparison.Ordinal));
        if (called is null && Server.Get<Chat>().IsInTalk(player)) return;
        var near = all.FindAll(resident => Distance(resident) < Earshot);
        // Who has said that they come along hears what becomes of it.
        var resident = called ?? all.Find(resident => resident.Host == player)
            ?? (near.Count > 0 ? near[Server.Random.Next(near.Count)]
                : Conversation.IsQuestion(text) ? all.Find(resident => Distance(resident) < CallingRange) : null);
        if (resident is null) return;
        var answers = Server.Get<Conversation>().Answer(player, resident, text);
        if (answers.Length == 0) return;
        var answer = string.Format(answers[Server.Random.Next(answers.Length)], player.Name);
        Server.Clock.After(TimeSpan.FromSeconds(1.5 + 2 * Server.Random.NextDouble()), () =>
        {
            if (resident.Scene == scene && player.Scene == scene) Server.Get<Chat>().Say(resident, answer, CSSceneChat.Types.Type.Scene);
        });

        float Distance(Resident resident) => Vector3.Distance(resident.Position, player.Position);
    }
}
