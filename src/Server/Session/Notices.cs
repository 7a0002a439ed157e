using DefProto;

namespace Server;

/// <summary>Shows messages from the park to players. Important messages wait until the player has time to read them.</summary>
public sealed class Notices : Feature
{
    private const string Kind = "notices";

    /// <summary>How long players can look around a new scene before they see their saved messages.</summary>
    private static readonly TimeSpan LookAroundTime = TimeSpan.FromSeconds(3);

    private static readonly TimeSpan ReminderTime = TimeSpan.FromSeconds(5);

    private static readonly TimeSpan DiskCheckInterval = TimeSpan.FromMinutes(1);

    private bool isOwnerWarned;

    public Notices(ParkServer server) : base(server)
    {
        server.Clock.RunEvery(ReminderTime, FindAwayPlayers, OnSilent);
        server.Clock.RunEvery(DiskCheckInterval, WarnOfFullDisk);
    }

    /// <summary>Shows a player an important message. If they are offline or playing a mini-game, it's saved for later.</summary>
    internal void ShowOrSaveMessage(long uid, string text)
    {
        if (Server.Find(uid) is { } player && CanReadNow(player)) ShowDialog(player, text);
        else if (!ResidentFriends.IsResident(uid)) Server.Accounts.Save(uid, Kind, LoadMessages(uid).Append(text).ToList());
    }

    /// <summary>Shows a player a short text that disappears by itself.</summary>
    internal static void ShowToast(Player player, string text) =>
        player.Push("game.msg.push", new SCGameMsgPush { Type = SCGameMsgPush.Types.Type.Toast, Content = text });

    /// <summary>Tells players that one of them has cancelled the search for opponents.</summary>
    internal static void ShowWhoCancelledSearch(Player player, IEnumerable<Player> searchers)
    {
        foreach (var mate in searchers.Where(mate => mate != player)) ShowToast(mate, $"{player.Name}取消了匹配");
    }

    /// <summary>Tells a player's companions that the player wants to leave.</summary>
    internal static void ShowWhoLeft(Player player, IEnumerable<Player> companions)
    {
        foreach (var mate in companions.Where(mate => mate != player)) ShowToast(mate, $"{player.Name}想先走了");
    }

    /// <summary>
    /// Tells a player's companions that the player has lost the connection. This is repeated every few seconds while they wait.
    /// </summary>
    internal override void OnSilent(Player player)
    {
        var mates = new HashSet<Player>();
        Server.NotifyFeatures(feature => mates.UnionWith(feature.GetFellowPlayers(player)));
        mates.Remove(player);
        foreach (var mate in mates) ShowToast(mate, $"{player.Name}的网络断了，等TA回来……");
    }

    public override void OnJoined(Scene scene, Player player)
    {
        if (player is Resident || LoadMessages(player.Uid).Count == 0) return;
        Server.Clock.RunAfter(LookAroundTime, () =>
        {
            // If the player has already gone to another scene, they will read the messages there.
            if (player.Scene != scene || !CanReadNow(player) || LoadMessages(player.Uid) is not { Count: > 0 } waiting) return;
            Server.Accounts.Save(player.Uid, Kind, new List<string>());
            ShowDialog(player, string.Join('\n', waiting));
        });
    }

    /// <summary>Warns the owner when the disk is full, because players' coins can't be saved then.</summary>
    private void WarnOfFullDisk()
    {
        if (!Server.Accounts.IsFull) isOwnerWarned = false;
        else if (!isOwnerWarned && Server.Find(Server.Get<ParkOwner>().Uid) is { Scene: not null } owner)
        {
            isOwnerWarned = true;
            ShowDialog(owner, "乐园所在的磁盘满了，大家现在赢到的金币存不下，关掉游戏就没了。\n快清出一些空间吧。");
        }
    }

    private HashSet<Player> FindAwayPlayers()
    {
        var missing = new HashSet<Player>();
        Server.NotifyFeatures(feature => missing.UnionWith(feature.AwayPlayers));
        return missing;
    }

    /// <summary>Returns whether a player can be shown a message now. During a mini-game, it would get in the way of the controls.</summary>
    private static bool CanReadNow(Player player) => player.Scene is { } scene && scene.Get<SceneRound>().Room is null;

    private static void ShowDialog(Player player, string text) =>
        player.Push("game.msg.push", new SCGameMsgPush { Type = SCGameMsgPush.Types.Type.DialogWithOk, Content = text });

    private List<string> LoadMessages(long uid) => Server.Accounts.Load<List<string>>(uid, Kind) ?? [];
}
