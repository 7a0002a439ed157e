using DefProto;
using Tables;

namespace Server;

/// <summary>
/// Describes where players and residents are and what they are doing, so that residents can answer questions about it truthfully.
/// </summary>
public sealed class Whereabouts(ParkServer server) : Feature(server)
{
    private const float Nearby = 10;
    private const int MaxNames = 2;

    /// <summary>How long residents remember the last activity of a player or resident.</summary>
    private static readonly TimeSpan MemoryTime = TimeSpan.FromHours(1);

    public override void OnJoined(Scene scene, Player player)
    {
        if (!scene.IsPublic) RecordActivity([.. scene.Players], DescribeActivity(player));
    }

    /// <summary>Records an activity that several players have begun together.</summary>
    internal void RecordActivity(IReadOnlyCollection<Player> players, string? activity)
    {
        if (string.IsNullOrEmpty(activity)) return;
        long[] together = [.. players.Select(player => player.Uid)];
        foreach (var player in players) player.LastActivity = (activity, together, Server.Clock.Now);
    }

    /// <summary>Returns the last activity of a player or resident, or null if it began too long ago.</summary>
    internal string? FindLastActivity(Player player) =>
        player.LastActivity is var (deed, _, time) && Server.Clock.Now - time < MemoryTime ? deed : null;

    /// <summary>Returns a resident's answer to "What did you just do?".</summary>
    /// <param name="isAboutResident">Whether the question is about the resident. Otherwise, the player may be asking about themselves.</param>
    internal string AnswerWhatDidYouDo(Resident resident, Player player, bool isAboutResident)
    {
        var deed = FindLastActivity(resident);
        return deed is not null && resident.LastActivity!.Value.Together.Contains(player.Uid) ? $"刚才和你{deed}呀！"
            : !isAboutResident && FindLastActivity(player) is { } yours ? $"你刚才{yours}呀！"
            : deed is not null ? $"刚才{deed}呢！"
            : "刚才在乐园里逛呀～";
    }

    /// <summary>Returns why a resident is busy, as a phrase without a subject, such as "正忙着比赛的事" ("busy with a contest").</summary>
    internal string GetExcuse(Resident resident, Player player) =>
        DescribeActivity(resident) is { } deed ? $"正{FormatCompanions(resident, player)}{deed}"
        : ListCompanionNames(resident, player) is { Length: > 0 } names ? $"正陪着{names}"
        : "正忙着比赛的事";

    /// <summary>Returns a resident's answer to "Where are you?".</summary>
    internal string AnswerWhereAreYou(Resident resident, Player player) =>
        DescribeActivity(resident) is { } deed ? $"我正{FormatCompanions(resident, player)}{deed}呢！"
        : IsNear(resident, player) ? "就在你旁边呀，回头看看！"
        : resident.Scene is null ? "我在家歇着呢，等会儿就去乐园。"
        : string.Format(resident.Profile.Whereabouts, "", DescribePlace(resident));

    /// <summary>Returns a resident's answer to "What are you doing?".</summary>
    internal string AnswerWhatAreYouDoing(Resident resident, Player player) =>
        DescribeActivity(resident) is null && IsNear(resident, player) ? "陪着你呀！" : AnswerWhereAreYou(resident, player);

    /// <summary>Returns a resident's answer to a question about where someone else is.</summary>
    /// <param name="other">The player or resident whom the question is about.</param>
    /// <param name="listener">The player who has asked.</param>
    public string AnswerWhereIs(Player other, Player listener) =>
        other is Resident { Scene: null, IsOccupied: false } ? $"{other.Name}这会儿在家歇着呢。"
        : DescribeActivity(other) is { } deed ? $"{other.Name}正{FormatCompanions(other, listener)}{deed}呢。"
        : other.Scene is null ? $"{other.Name}正在路上吧，我没看见{GetPronoun(other)}。"
        : $"{other.Name}在{DescribePlace(other)}。";

    /// <summary>Returns the Chinese word for "she" or "he" for a resident, and the neutral "TA" for a human player.</summary>
    internal static string GetPronoun(Player player) =>
        player is not Resident resident ? "TA" : resident.Profile.Sex == UserSex.UsFemale ? "她" : "他";

    private static bool IsNear(Resident resident, Player player) =>
        resident.Scene is { } scene && scene == player.Scene && Vector3.Distance(resident.Position, player.Position) < Nearby;

    /// <summary>Returns what a player is doing, or null if they are only walking around or talking.</summary>
    private string? DescribeActivity(Player player)
    {
        if (FindLobby(player) is { } lobby)
            return lobby.Phase == HouseGame.Types.Phase.Ready
                ? $"等着玩{GetDisplayName(lobby.Game)}" : $"玩{GetDisplayName(lobby.Game.GetGameToPlay(lobby))}";
        if (Server.Get<Groups>().FindTeam(player) is not null) return "组队准备赛跑";
        if (player is Resident { Occupation: TimedOccupation moment }) return moment.Activity;
        if (player.Scene is not { } scene) return null;
        if (scene.Type == DogHomes.SceneType) return "在家陪狗狗";
        if (!scene.IsPublic) return $"玩{GetDisplayName(scene.Type)}";
        if (Server.Get<Duels>().IsInDuel(player)) return "决斗";
        if (Server.Get<Contests>().Playing is { } contest && Server.Get<Contests>().IsInGame(player)) return $"参加{contest.Name}";
        return Server.Get<Facilities>().FindRide(scene, player) is { } ride
            ? Advice.FindRideTopic(ride.Kind)?.Activity ?? "忙着"
            : null;
    }

    /// <summary>Returns a name for the player's location, such as the nearest ride.</summary>
    private string DescribePlace(Player player) =>
        player.Scene!.Type == "park"
            ? $"{Advice.FindRideTopic(Server.Get<GuideBook>().FindNearestRide(player.Position))?.PlaceName.TrimEnd('边')}边上"
            : GetDisplayName(player.Scene.Type);

    private string FormatCompanions(Player player, Player listener) =>
        ListCompanionNames(player, listener) is { Length: > 0 } names ? $"和{names}" : "";

    /// <summary>Returns the names of up to two human players who are with a player. The listener comes first, as "你" ("you").</summary>
    private string ListCompanionNames(Player player, Player listener)
    {
        var friends = Server.Get<PlayerInteractions>().FindCompanions(player).Where(friend => friend is not Resident)
            .OrderByDescending(friend => friend == listener);
        return string.Join('和', friends.Take(MaxNames).Select(friend => friend == listener ? "你" : friend.Name));
    }

    private Lobby? FindLobby(Player player) => Server.Get<Lobbies>().FindLobbyBySeat(player);

    private string GetDisplayName(MiniGame game) => game is Ranked ? "CP排位赛" : GetDisplayName(game.SceneType);

    private string GetDisplayName(string scene) =>
        Server.Tables.Get<TableSceneInfo>()?.Rows.Find(row => row.ServerType == scene)?.UName ?? "";
}
