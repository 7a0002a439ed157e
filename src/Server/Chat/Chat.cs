using System.Text;
using DefProto;

namespace Server;

/// <summary>What players say to the scene or to the whole park.</summary>
public sealed class Chat(ParkServer server) : Feature(server)
{
    private const int Longest = 200;
    private static readonly Refusal Nothing = new("OBE-020", "there is nothing to say");
    internal static readonly Refusal Forbidden = new("OBE-019", "uncomfortable content");
    private static readonly Refusal TooFast = new("OBE-021", "发言太快啦，请稍后再试");

    private static readonly string[] ForbiddenWords = ["傻逼", "煞笔", "妈的", "去死", "滚蛋", "fuck"];

    private readonly WritingPace pace = new(server.Clock, TimeSpan.FromMilliseconds(500));

    [Route("room.chat.text")]
    public Answer<SCSceneChat> Say(Player player, Scene scene, CSSceneChat request)
    {
        var text = Clean(request.Text);
        if (text.Length == 0) return Nothing;
        if (IsForbidden(text)) return Forbidden;
        if (!pace.Keeps(player)) return TooFast;
        Say(player, text, request.Type);
        if (request.Type == CSSceneChat.Types.Type.Scene) Server.Get<SmallTalk>().Hear(player, text);
        return new SCSceneChat();
    }

    public override void OnLogout(Player player) => pace.Forget(player);

    /// <summary>Has everybody who can hear it hear somebody.</summary>
    public void Say(Player player, string text, CSSceneChat.Types.Type type)
    {
        var body = new SceneChatMessageBody
        {
            Uid = player.Uid,
            NickName = player.Account.User.NickName,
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
        var blocked = Server.Get<Company>().BlockedWith(player);
        var listeners = type == CSSceneChat.Types.Type.World ? Server.Players : player.Scene?.Players ?? [];
        Server.Push(listeners.Where(listener => !blocked.Contains(listener.Uid)), "room.chat.update", update);
    }

    internal static bool IsForbidden(string text) =>
        Array.Exists(ForbiddenWords, word => text.Contains(word, StringComparison.OrdinalIgnoreCase));

    private static string Clean(string text)
    {
        var clean = new string([.. text.Where(letter => !char.IsControl(letter))]).Trim();
        return clean.Length <= Longest ? clean : new StringBuilder(clean, 0, Longest, Longest).ToString();
    }
}
