using System.Text;
using DefProto;

namespace Server;

/// <summary>What players say to the scene or to the whole park.</summary>
public sealed class Chat(ParkServer server) : Feature(server)
{
    private const int Longest = 200;
    private const int MostHeard = 50;
    private static readonly TimeSpan Memory = TimeSpan.FromMinutes(15);

    /// <summary>So long after a word, another one may still be expected.</summary>
    private static readonly TimeSpan Pause = TimeSpan.FromMinutes(3);
    private static readonly Refusal Nothing = new("OBE-020", "there is nothing to say");
    internal static readonly Refusal Forbidden = new("OBE-019", "uncomfortable content");
    private static readonly Refusal TooFast = new("OBE-021", "发言太快啦，请稍后再试");

    /// <summary>What somebody has written while their line stood still for half a minute comes at once.</summary>
    private readonly RateLimit<long> lines = new(server.Clock, TimeSpan.FromMilliseconds(500), atOnce: 30);

    /// <summary>What each guest has heard lately, in which kind of scene, and whether one guest has said it to another.</summary>
    private readonly Dictionary<long, List<(string Place, SceneChatMessageBody Line, bool IsTalk)>> heard = [];

    [Route("room.chat.text")]
    public Answer<SCSceneChat> Say(Player player, Scene scene, CSSceneChat request)
    {
        var text = Clean(request.Text);
        if (text.Length == 0) return Nothing;
        if (TextFilter.IsForbidden(text)) return Forbidden;
        if (!lines.TryTake(player.Uid)) return TooFast;
        Say(player, text, request.Type);
        Server.Get<Contests>().Amuse(player);
        if (request.Type == CSSceneChat.Types.Type.Scene) Server.Get<SmallTalk>().Hear(player, text);
        return new SCSceneChat();
    }

    /// <summary>Whoever comes back from a game reads again what was said before it.</summary>
    public override void OnJoined(Scene scene, Player player)
    {
        if (!heard.TryGetValue(player.Uid, out var lines)) return;
        var oldest = Server.Clock.Milliseconds - (long)Memory.TotalMilliseconds;
        var blocked = Server.Get<PlayerInteractions>().BlockedWith(player);
        var before = lines.Where(line => line.Place == scene.Type && line.Line.Timestamp >= oldest && !blocked.Contains(line.Line.Uid))
            .Select(line => line.Line)
            .ToList();
        if (before.Count == 0) return;
        // The chat begins anew with the answer that lets them in.
        Server.Clock.After(TimeSpan.Zero, () =>
        {
            if (player.Scene == scene) player.Push("room.chat.update", new SCSceneChatUpdate { SceneMsg = { before } });
        });
    }

    public override void OnLogout(Player player) => heard.Remove(player.Uid);

    /// <summary>Has everybody who can hear it hear somebody.</summary>
    /// <param name="isAsked">What nobody has asked for doesn't drown what others say to each other.</param>
    public void Say(Player player, string text, CSSceneChat.Types.Type type, bool isAsked = true)
    {
        var body = new SceneChatMessageBody
        {
            Uid = player.Uid,
            NickName = player.Name,
            Text = text,
            Timestamp = Server.Clock.Milliseconds,
            Type = (int)type,
        };
        var update = new SCSceneChatUpdate();
        (type switch
        {
            CSSceneChat.Types.Type.World => update.WorldMsg,
            CSSceneChat.Types.Type.Scene => update.SceneMsg,
            _ => update.Msg,
        }).Add(body);
        var blocked = Server.Get<PlayerInteractions>().BlockedWith(player);
        var all = type == CSSceneChat.Types.Type.World ? Server.Players : player.Scene?.Players ?? [];
        var listeners = all.Where(listener => !blocked.Contains(listener.Uid) && (isAsked || !IsTalking(listener))).ToList();
        Server.Push(listeners, "room.chat.update", update);
        if (type != CSSceneChat.Types.Type.Scene) return;
        var guests = listeners.FindAll(listener => listener is not Resident);
        foreach (var guest in guests) Remember(guest, body, isTalk: player is not Resident && guests.Count > 1);
    }

    /// <summary>Whether they and other guests have said something to each other a moment ago.</summary>
    internal bool IsInTalk(Player player)
    {
        var since = Server.Clock.Milliseconds - (long)Pause.TotalMilliseconds;
        return heard.GetValueOrDefault(player.Uid)?.Exists(known => known.IsTalk && known.Line.Timestamp >= since) == true;
    }

    private bool IsTalking(Player player) => IsInTalk(player) || Server.Get<SmallTalk>().ListenerOf(player) is not null;

    private void Remember(Player listener, SceneChatMessageBody line, bool isTalk)
    {
        if (!heard.TryGetValue(listener.Uid, out var lines)) heard[listener.Uid] = lines = [];
        if (lines.Count == MostHeard) lines.RemoveAt(0);
        lines.Add((listener.Scene!.Type, line, isTalk));
    }

    private static string Clean(string text)
    {
        var clean = TextFilter.Clean(text);
        return clean.Length <= Longest ? clean : new StringBuilder(clean, 0, Longest, Longest).ToString();
    }
}
