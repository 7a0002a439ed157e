using DefProto;

namespace Server;

/// <summary>What the park has to say to one player: at once, or as soon as they are in a scene and play no round there.</summary>
public sealed class Notices : Feature
{
    private const string Kind = "notices";

    /// <summary>Whoever has just come in sees where they are first.</summary>
    private static readonly TimeSpan Pause = TimeSpan.FromSeconds(3);

    private static readonly TimeSpan ReminderTime = TimeSpan.FromSeconds(5);

    private static readonly TimeSpan LookAtDisk = TimeSpan.FromMinutes(1);

    private bool isHostWarned;

    public Notices(ParkServer server) : base(server)
    {
        server.Clock.Every(ReminderTime, FindMissing, OnSilent);
        server.Clock.Every(LookAtDisk, WarnOfFullDisk);
    }

    /// <summary>Something that the player must know, even if they are away.</summary>
    internal void Tell(long uid, string text)
    {
        if (Server.Find(uid) is { } player && MayRead(player)) Show(player, text);
        else if (!ResidentFriends.IsResident(uid)) Server.Accounts.Save(uid, Kind, Load(uid).Append(text).ToList());
    }

    /// <summary>A few words that are gone in a moment.</summary>
    internal static void ShowToast(Player player, string text) =>
        player.Push("game.msg.push", new SCGameMsgPush { Type = SCGameMsgPush.Types.Type.Toast, Content = text });

    /// <summary>Those who searched for opponents together read who wants to no more.</summary>
    internal static void TellWhoStopped(Player player, IEnumerable<Player> searchers)
    {
        foreach (var mate in searchers.Where(mate => mate != player)) ShowToast(mate, $"{player.Name}取消了匹配");
    }

    /// <summary>Those who stay read why it is over.</summary>
    internal static void TellWhoLeft(Player player, IEnumerable<Player> mates)
    {
        foreach (var mate in mates.Where(mate => mate != player)) ShowToast(mate, $"{player.Name}想先走了");
    }

    /// <summary>Those who wait for a player should know that it is the line, for as long as they wait.</summary>
    internal override void OnSilent(Player player)
    {
        var mates = new HashSet<Player>();
        Server.NotifyFeatures(feature => mates.UnionWith(feature.MatesOf(player)));
        mates.Remove(player);
        foreach (var mate in mates) ShowToast(mate, $"{player.Name}的网络断了，等TA回来……");
    }

    public override void OnJoined(Scene scene, Player player)
    {
        if (player is Resident || Load(player.Uid).Count == 0) return;
        Server.Clock.After(Pause, () =>
        {
            // Who has gone on at once reads it where they stay.
            if (player.Scene != scene || !MayRead(player) || Load(player.Uid) is not { Count: > 0 } waiting) return;
            Server.Accounts.Save(player.Uid, Kind, new List<string>());
            Show(player, string.Join('\n', waiting));
        });
    }

    /// <summary>What players win meanwhile is theirs only until the park closes, and its host alone can make room.</summary>
    private void WarnOfFullDisk()
    {
        if (!Server.Accounts.IsFull) isHostWarned = false;
        else if (!isHostWarned && Server.Find(Server.Get<ParkOwner>().Uid) is { Scene: not null } host)
        {
            isHostWarned = true;
            Show(host, "乐园所在的磁盘满了，大家现在赢到的金币存不下，关掉游戏就没了。\n快清出一些空间吧。");
        }
    }

    private HashSet<Player> FindMissing()
    {
        var missing = new HashSet<Player>();
        Server.NotifyFeatures(feature => missing.UnionWith(feature.AwayPlayers));
        return missing;
    }

    /// <summary>Over a round it would take the keys from whoever plays.</summary>
    private static bool MayRead(Player player) => player.Scene is { } scene && scene.Get<SceneRound>().Room is null;

    private static void Show(Player player, string text) =>
        player.Push("game.msg.push", new SCGameMsgPush { Type = SCGameMsgPush.Types.Type.DialogWithOk, Content = text });

    private List<string> Load(long uid) => Server.Accounts.Load<List<string>>(uid, Kind) ?? [];
}
