using System.Text;
using DefProto;

namespace Server;

/// <summary>The text chat of each scene and of the whole park.</summary>
public sealed class Chat(ParkServer server) : Feature(server)
{
    private const int MaxLength = 200;

    /// <summary>Maximum length of the comments that fly over the stage. Longer ones would hide it.</summary>
    private const int MaxCommentLength = 60;
    private const int MaxRememberedMessages = 50;
    private static readonly TimeSpan MemoryTime = TimeSpan.FromMinutes(15);

    /// <summary>How long players count as being in a conversation after their last message.</summary>
    private static readonly TimeSpan ConversationTime = TimeSpan.FromMinutes(3);
    private static readonly Refusal EmptyMessage = new("OBE-020", "there is nothing to say");
    internal static readonly Refusal Forbidden = new("OBE-019", "uncomfortable content");
    private static readonly Refusal TooFast = new("OBE-021", "发言太快啦，请稍后再试");

    /// <summary>How long others should be able to read a message.</summary>
    private static readonly TimeSpan ReadingTime = TimeSpan.FromSeconds(30);

    /// <summary>Limits players to two messages a second. After a lost connection, up to 30 may arrive at once.</summary>
    private readonly RateLimit<long> messageLimit = new(server.Clock, TimeSpan.FromMilliseconds(500), atOnce: 30);

    /// <summary>
    /// Limits the messages of strangers with the same network address while others are chatting, too. Otherwise, one person with many
    /// accounts could push the others' messages off the screen.
    /// </summary>
    private readonly SharedLimit crowdLimit =
        new(server.Clock, TimeSpan.FromSeconds(5), playerAtOnce: 6, TimeSpan.FromSeconds(1), sharedAtOnce: 30);

    /// <summary>When players last sent a message. The keys are those of <see cref="Player.SharedLimitKey"/>, or else the uids.</summary>
    private readonly Dictionary<string, DateTimeOffset> lastMessages = [];

    /// <summary>
    /// The latest messages that each player has received in scenes, by the player's uid. IsTalk marks messages between human players. About
    /// is the uid of the player whom a resident has answered, perhaps by name, or else the sender's.
    /// </summary>
    private readonly Dictionary<long, List<(string Place, SceneChatMessageBody Line, bool IsTalk, long About)>> receivedMessages = [];

    [Route("room.chat.text")]
    public Answer<SCSceneChat> HandleMessage(Player player, Scene scene, CSSceneChat request)
    {
        var isComment = request.Type is not (CSSceneChat.Types.Type.Scene or CSSceneChat.Types.Type.World);
        var text = CleanMessage(request.Text, isComment ? MaxCommentLength : MaxLength);
        if (text.Length == 0) return EmptyMessage;
        if (TextFilter.ContainsForbiddenWord(text)) return Forbidden;
        if (!messageLimit.TryUse(player.Uid) || IsFloodingChat(player)) return TooFast;
        Say(player, text, request.Type);
        Server.Get<Contests>().OnSpeechOrEmoji(player);
        if (request.Type == CSSceneChat.Types.Type.Scene) Server.Get<SmallTalk>().LetResidentAnswer(player, text);
        return new SCSceneChat();
    }

    private bool IsFloodingChat(Player player)
    {
        foreach (var (sender, time) in lastMessages)
            if (Server.Clock.Now - time > ReadingTime) lastMessages.Remove(sender);
        lastMessages[player.SharedLimitKey ?? $"{player.Uid}"] = Server.Clock.Now;
        return !crowdLimit.TryUse(player) && lastMessages.Count > 1;
    }

    /// <summary>Shows returning players the latest messages that they received in this scene.</summary>
    public override void OnJoined(Scene scene, Player player)
    {
        if (!receivedMessages.TryGetValue(player.Uid, out var lines)) return;
        var oldest = Server.Clock.Milliseconds - (long)MemoryTime.TotalMilliseconds;
        var blocked = Server.Get<PlayerInteractions>().FindPlayersBlockedEitherWay(player);
        var isShown = Server.Get<Admission>().GetAuthorFilter(player.Uid);
        var before = lines.Where(line => line.Place == scene.Type && line.Line.Timestamp >= oldest
                && !blocked.Contains(line.Line.Uid) && !blocked.Contains(line.About) && isShown([line.About]))
            .Select(line => line.Line)
            .ToList();
        if (before.Count == 0) return;
        // Send the messages a moment later, because clients clear the chat when they enter a scene.
        Server.Clock.RunAfter(TimeSpan.Zero, () =>
        {
            if (player.Scene == scene) player.Push("room.chat.update", new SCSceneChatUpdate { SceneMsg = { before } });
        });
    }

    public override void OnLogout(Player player) => receivedMessages.Remove(player.Uid);

    /// <summary>Sends a player's message to everyone who can read it.</summary>
    /// <param name="canInterrupt">Whether players who are in a conversation also receive the message.</param>
    /// <param name="addressee">
    /// The player whom a resident answers, or null. Players who can't read the addressee's messages don't receive the answer either.
    /// </param>
    public void Say(Player player, string text, CSSceneChat.Types.Type type, bool canInterrupt = true, Player? addressee = null)
    {
        var blocked = Server.Get<PlayerInteractions>().FindPlayersBlockedEitherWay(player);
        if (addressee is not null) blocked.UnionWith(Server.Get<PlayerInteractions>().FindPlayersBlockedEitherWay(addressee));
        var audience = type == CSSceneChat.Types.Type.World ? Server.Players : player.Scene?.Players ?? [];
        Send(
            player, text, type,
            audience.Where(listener => !blocked.Contains(listener.Uid) && (canInterrupt || !IsInConversation(listener))).ToList(),
            addressee);
    }

    /// <summary>Sends a message to one player only. Others in the scene don't see it.</summary>
    internal void SayPrivately(Player player, string text, Player listener) => Send(player, text, CSSceneChat.Types.Type.Scene, [listener]);

    private void Send(Player player, string text, CSSceneChat.Types.Type type, List<Player> listeners, Player? addressee = null)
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
        Server.Push(listeners, "room.chat.update", update);
        if (type != CSSceneChat.Types.Type.Scene) return;
        var guests = listeners.FindAll(listener => listener is not Resident);
        foreach (var guest in guests)
            RememberMessage(guest, body, isBetweenPlayers: player is not Resident && guests.Count > 1, (addressee ?? player).Uid);
    }

    /// <summary>Returns whether a player has sent or received scene messages between human players in the last few minutes.</summary>
    internal bool HasRecentlyChattedWithPlayers(Player player)
    {
        var since = Server.Clock.Milliseconds - (long)ConversationTime.TotalMilliseconds;
        return receivedMessages.GetValueOrDefault(player.Uid)?.Exists(known => known.IsTalk && known.Line.Timestamp >= since) == true;
    }

    private bool IsInConversation(Player player) =>
        HasRecentlyChattedWithPlayers(player) || Server.Get<SmallTalk>().FindResidentListeningTo(player) is not null;

    private void RememberMessage(Player listener, SceneChatMessageBody message, bool isBetweenPlayers, long about)
    {
        if (!receivedMessages.TryGetValue(listener.Uid, out var lines)) receivedMessages[listener.Uid] = lines = [];
        if (lines.Count == MaxRememberedMessages) lines.RemoveAt(0);
        lines.Add((listener.Scene!.Type, message, isBetweenPlayers, about));
    }

    private static string CleanMessage(string text, int maxLength)
    {
        var clean = TextFilter.Clean(text);
        return clean.Length <= maxLength ? clean : new StringBuilder(clean, 0, maxLength, maxLength).ToString();
    }
}
