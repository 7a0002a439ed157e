using DefProto;
using Tables;

namespace Server;

/// <summary>Where people are and what they do just now, in words: what residents say of themselves and of others is true.</summary>
public sealed class Whereabouts(ParkServer server) : Feature(server)
{
    private const float Nearby = 10;
    private const int MostNamed = 2;

    /// <summary>After that it was no longer just now.</summary>
    private static readonly TimeSpan Lately = TimeSpan.FromHours(1);

    public override void OnJoined(Scene scene, Player player)
    {
        if (!scene.IsPublic) Note([.. scene.Players], DeedOf(player));
    }

    /// <summary>Some have begun something together.</summary>
    internal void Note(IReadOnlyCollection<Player> players, string? deed)
    {
        if (string.IsNullOrEmpty(deed)) return;
        long[] together = [.. players.Select(player => player.Uid)];
        foreach (var player in players) player.Last = (deed, together, Server.Clock.Now);
    }

    /// <summary>What somebody has just done; none when that is long ago.</summary>
    internal string? LastOf(Player player) => player.Last is var (deed, _, time) && Server.Clock.Now - time < Lately ? deed : null;

    /// <summary>The same of a resident, as they tell a player.</summary>
    /// <param name="isOwn">They are asked for what they did, not for what the two have done, or the player.</param>
    internal string TellLast(Resident resident, Player player, bool isOwn)
    {
        var deed = LastOf(resident);
        return deed is not null && resident.Last!.Value.Together.Contains(player.Uid) ? $"刚才和你{deed}呀！"
            : !isOwn && LastOf(player) is { } yours ? $"你刚才{yours}呀！"
            : deed is not null ? $"刚才{deed}呢！"
            : "刚才在乐园里逛呀～";
    }

    /// <summary>What keeps a resident who has no time for a player, to go on behind their name.</summary>
    internal string Excuse(Resident resident, Player player) =>
        DeedOf(resident) is { } deed ? $"正{With(resident, player)}{deed}"
        : NamesOf(resident, player) is { Length: > 0 } names ? $"正陪着{names}"
        : "正忙着比赛的事";

    /// <summary>Where a resident is, as they say it themselves to a player.</summary>
    internal string Tell(Resident resident, Player player) =>
        DeedOf(resident) is { } deed ? $"我正{With(resident, player)}{deed}呢！"
        : IsNear(resident, player) ? "就在你旁边呀，回头看看！"
        : resident.Scene is null ? "我在家歇着呢，等会儿就去乐园。"
        : string.Format(resident.Profile.Whereabouts, "", PlaceOf(resident));

    /// <summary>The same when they are asked what they do.</summary>
    internal string TellDeed(Resident resident, Player player) =>
        DeedOf(resident) is null && IsNear(resident, player) ? "陪着你呀！" : Tell(resident, player);

    /// <summary>Where somebody else is, as far as a player may know.</summary>
    public string TellOf(Player other, Player player) =>
        other is Resident { Scene: null, IsOccupied: false } ? $"{other.Name}这会儿在家歇着呢。"
        : DeedOf(other) is { } deed ? $"{other.Name}正{With(other, player)}{deed}呢。"
        : other.Scene is null ? $"{other.Name}正在路上吧，我没看见{PronounOf(other)}。"
        : $"{other.Name}在{PlaceOf(other)}。";

    /// <summary>How others speak of somebody: players don't say who they are.</summary>
    internal static string PronounOf(Player player) =>
        player is not Resident resident ? "TA" : resident.Profile.Sex == UserSex.UsFemale ? "她" : "他";

    private static bool IsNear(Resident resident, Player player) =>
        resident.Scene is { } scene && scene == player.Scene && Vector3.Distance(resident.Position, player.Position) < Nearby;

    /// <summary>What somebody does; none when they only walk about or talk.</summary>
    private string? DeedOf(Player player)
    {
        if (HouseOf(player) is { } lobby)
            return lobby.Phase == HouseGame.Types.Phase.Ready ? $"等着玩{NameOf(lobby.Game)}" : $"玩{NameOf(lobby.Game.For(lobby))}";
        if (Server.Get<Groups>().FindTeam(player) is not null) return "组队准备赛跑";
        if (player is Resident { Occupation: TimedOccupation moment }) return moment.Deed;
        if (player.Scene is not { } scene) return null;
        if (scene.Type == DogHomes.SceneType) return "在家陪狗狗";
        if (!scene.IsPublic) return $"玩{NameOf(scene.Type)}";
        if (Server.Get<Duels>().Holds(player)) return "决斗";
        if (Server.Get<Contests>().Playing is { } contest && Server.Get<Contests>().IsBound(player)) return $"参加{contest.Name}";
        return Server.Get<Facilities>().FindRide(scene, player) is { } ride
            ? Advice.About(ride.Kind)?.Deed ?? "忙着"
            : null;
    }

    /// <summary>By what is near; the guide book knows all that stands in the park.</summary>
    private string PlaceOf(Player player) =>
        player.Scene!.Type == "park"
            ? $"{Advice.About(Server.Get<GuideBook>().FindNear(player.Position))?.Spot.TrimEnd('边')}边上"
            : NameOf(player.Scene.Type);

    private string With(Player one, Player listener) => NamesOf(one, listener) is { Length: > 0 } names ? $"和{names}" : "";

    /// <summary>The players who are with somebody, first of all whoever hears it.</summary>
    private string NamesOf(Player one, Player listener)
    {
        var friends = Server.Get<PlayerInteractions>().CompanionsOf(one).Where(friend => friend is not Resident)
            .OrderByDescending(friend => friend == listener);
        return string.Join('和', friends.Take(MostNamed).Select(friend => friend == listener ? "你" : friend.Name));
    }

    private Lobby? HouseOf(Player player) => Server.Get<Lobbies>().FindSeated(player);

    private string NameOf(MiniGame game) => game is Ranked ? "CP排位赛" : NameOf(game.SceneType);

    private string NameOf(string scene) => Server.Tables.Get<TableSceneInfo>()?.Rows.Find(row => row.ServerType == scene)?.UName ?? "";
}
