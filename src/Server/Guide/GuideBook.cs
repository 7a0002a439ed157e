using System.Globalization;
using DefProto;
using Tables;
using Stamp = DefProto.ParkGuide.Types.FacilityRecordType;

namespace Server;

/// <summary>
/// The guide book: a page for each ride. Who looks at a ride gets its silver stamp, who rides the golden one, and whoever
/// has stamps enough may choose a look.
/// </summary>
public sealed class GuideBook(ParkServer server) : Feature(server)
{
    private const string Kept = "guide";

    private static readonly Refusal NoStamp = new("OBE-340", "there is no such stamp");
    private static readonly Refusal NotPlayed = new("OBE-341", "the player has not been there");
    private static readonly Refusal NoPrize = new("OBE-342", "the prize is not there for the player");

    private readonly Dictionary<long, HashSet<FacilityType>> played = [];

    /// <summary>The highest page of each kind.</summary>
    internal Dictionary<int, int> NewestPages =>
        Pages.Where(IsOn).GroupBy(page => page.Type).ToDictionary(kind => kind.Key, kind => kind.Max(page => page.ID));

    private List<TableParkGuide> Pages => Server.Tables.Get<TableParkGuide>()?.Rows ?? [];

    [Route("game.parkguide.info")]
    public SCParkGuideInfo Open(Player player, CSParkGuideInfo request) => new() { Info = Describe(Load(player)) };

    /// <summary>A player has looked at a ride, or ridden: that is stamped when the park has seen it.</summary>
    [Route("game.parkguide.facility")]
    public Answer<SCParkGuideFacility> Report(Player player, CSParkGuideFacility request)
    {
        if (request.Typ is not (Stamp.FrtOpen or Stamp.FrtPlayed)) return NoStamp;
        if (request.Typ == Stamp.FrtPlayed && !HasPlayed(player, request.FacilityType)) return NotPlayed;
        Put(player, ParkGuideType.PgtFacility, request.FacilityType, request.Typ);
        return new SCParkGuideFacility();
    }

    [Route("game.parkguide.taskClaim", RequiresDisk = true)]
    public Answer<SCParkGuideTaskClaim> Claim(Player player, CSParkGuideTaskClaim request)
    {
        var book = Load(player);
        if (Server.Tables.Get<TableParkGuideTask>()?.Find(request.TaskId) is not { } task
            || task.RewardSkin?.Contains(request.RewardSkinId) != true
            || book.Claimed.Contains(task.ID) || Count(book, task.Type) < task.CompleteNum
            || !Server.Get<Goods>().Award(player, request.RewardSkinId)) return NoPrize;
        book.Claimed.Add(task.ID);
        Keep(player, book);
        return new SCParkGuideTaskClaim();
    }

    /// <summary>Where the book leads those who want to ride.</summary>
    internal Vector3 PlaceOf(FacilityType ride) =>
        Pages.Find(page => page.FacilityType == (int)ride)?.AutoPos is [var x, var y, var z] ? new Vector3(x, y, z) : default;

    /// <summary>The ride to which somebody is nearest.</summary>
    internal FacilityType FindNear(Vector3 place) =>
        (FacilityType)(Rides.MinBy(page => Vector3.Distance(place, PlaceOf((FacilityType)page.FacilityType)))?.FacilityType ?? 0);

    /// <summary>How one gets to a ride; none for what the book doesn't know.</summary>
    /// <param name="spot">What the place is called where it is.</param>
    internal string? Direct(FacilityType ride, string spot)
    {
        if (Rides.FirstOrDefault(page => page.FacilityType == (int)ride)?.Title is not { } title) return null;
        var place = title.StartsWith(spot, StringComparison.Ordinal) ? spot
            : title.Contains(spot, StringComparison.Ordinal) ? title
            : $"{title}在{spot}，";
        return $"{place}就在广场的{SideOf(PlaceOf(ride))}边。打开图鉴，点“带我去”，它会领你过去！";
    }

    private IEnumerable<TableParkGuide> Rides => Pages.Where(page => page is { Type: (int)ParkGuideType.PgtFacility, AutoPos: not null });

    /// <summary>As on the map, where north is up and the square in the middle.</summary>
    private static string SideOf(Vector3 place)
    {
        string[] sides = ["北", "东北", "东", "东南", "南", "西南", "西", "西北"];
        return sides[(int)MathF.Round(Angle.YawOf(place) / 45 + sides.Length) % sides.Length];
    }

    /// <summary>What the next prize takes, in words; none when the player has them all.</summary>
    internal string? News(Player player)
    {
        var book = Load(player);
        var tasks = (Server.Tables.Get<TableParkGuideTask>()?.Rows ?? []).Where(task => !book.Claimed.Contains(task.ID)).ToList();
        if (tasks.Exists(task => Count(book, task.Type) >= task.CompleteNum)) return "🎁 你有一套免费的新形象还没领！打开图鉴，点一下礼盒。";
        if (tasks.MinBy(task => task.CompleteNum - Count(book, task.Type)) is not { } next) return null;
        var (stamp, way) = next.Type == (int)Stamp.FrtPlayed ? ("金", "玩") : ("银", "逛");
        return $"🎁 再{way}{next.CompleteNum - Count(book, next.Type)}个项目，集齐{next.CompleteNum}枚{stamp}印章，就能免费挑一套新形象。打开图鉴，点“带我去”。";
    }

    public override void OnLogout(Player player) => played.Remove(player.Uid);

    /// <summary>Notes that a player rides or plays something.</summary>
    public void Note(Player player, FacilityType kind)
    {
        if (player is Resident) return;
        if (!played.TryGetValue(player.Uid, out var kinds)) played[player.Uid] = kinds = [];
        kinds.Add(kind);
        // Their own client reports most rides, but not these.
        if (kind is FacilityType.TpopUpBucket or FacilityType.Tparkour) Put(player, ParkGuideType.PgtFacility, kind, Stamp.FrtPlayed);
        Put(player, ParkGuideType.PgtActivity, kind, Stamp.FrtPlayed);
    }

    private static long ToTime(string? text) =>
        DateTimeOffset.TryParse(text, CultureInfo.InvariantCulture, DateTimeStyles.AssumeLocal, out var time)
            ? time.ToUnixTimeMilliseconds()
            : 0;

    private static Stamp StampOf(Book book, TableParkGuide page) =>
        // The page about the prizes is stamped with the first of them.
        page.Type == (int)ParkGuideType.PgtTask ? book.Claimed.Count > 0 ? Stamp.FrtPlayed : Stamp.FrtIdle
        : (Stamp)book.Stamps.GetValueOrDefault(page.ID);

    private bool HasPlayed(Player player, FacilityType kind) =>
        played.GetValueOrDefault(player.Uid)?.Contains(kind) == true || kind switch
        {
            FacilityType.Tparkour => player.Scene?.Type == "parkour",
            FacilityType.Tpuzzle => player.Scene?.Type is "eliminate" or "eliminate_2",
            _ => false,
        };

    private bool IsOn(TableParkGuide page)
    {
        var now = Server.Clock.Date.ToUnixTimeMilliseconds();
        return page.ActivityEnd is null || (ToTime(page.ActivityStart) <= now && now < ToTime(page.ActivityEnd));
    }

    private void Put(Player player, ParkGuideType type, FacilityType kind, Stamp stamp)
    {
        if (Pages.Find(page => page.Type == (int)type && page.FacilityType == (int)kind && IsOn(page)) is not { } page) return;
        var book = Load(player);
        if (book.Stamps.GetValueOrDefault(page.ID) >= (int)stamp) return;
        book.Stamps[page.ID] = (int)stamp;
        Keep(player, book);
    }

    private Book Load(Player player) => Server.Accounts.Load<Book>(player.Uid, Kept) ?? new Book();

    private void Keep(Player player, Book book)
    {
        Server.Accounts.Save(player.Uid, Kept, book);
        player.Push("game.parkguide.info_push", new SCParkGuideInfoPush { Info = Describe(book) });
    }

    /// <summary>How many stamps of a kind a player has. A golden one covers a silver one.</summary>
    private int Count(Book book, int kind) => Pages.Count(page => book.Stamps.GetValueOrDefault(page.ID) >= kind);

    private ParkGuide.Types.Info Describe(Book book)
    {
        var info = new ParkGuide.Types.Info();
        info.ParkGuideMaxId.Add(NewestPages);
        foreach (var page in Pages.Where(IsOn)) info.Clauses.Add(page.ID, Describe(book, page));
        foreach (var task in Server.Tables.Get<TableParkGuideTask>()?.Rows ?? []) info.Tasks.Add(task.ID, Describe(book, task));
        return info;
    }

    private static ParkGuideClause Describe(Book book, TableParkGuide page) => new()
    {
        GuideId = page.ID,
        Version = page.Version,
        Type = (ParkGuideType)page.Type,
        FacilityType = (FacilityType)page.FacilityType,
        ActivityStart = ToTime(page.ActivityStart),
        ActivityEnd = ToTime(page.ActivityEnd),
        AutoPos = page.AutoPos is [var x, var y, var z] ? new DefProto.Vector3 { X = x, Y = y, Z = z } : null,
        LocalRes = page.LocalRes?.FirstOrDefault() ?? "",
        RemoteRes = page.RemoteRes?.FirstOrDefault() ?? "",
        Sort = page.Sort,
        Title = page.Title ?? "",
        Describe = page.Describe ?? "",
        State = StampOf(book, page),
    };

    private ParkGuideTask Describe(Book book, TableParkGuideTask task) => new()
    {
        TaskId = task.ID,
        ProcessType = (ParkGuide.Types.TaskProcessType)task.Type,
        Progress = Math.Min(Count(book, task.Type), task.CompleteNum),
        Complete = task.CompleteNum,
        RewardType = (ParkGuide.Types.RewardType)task.RewardType,
        RewardSkinList = { task.RewardSkin ?? [] },
        Version = task.Version,
        Describe = task.Describe ?? "",
        Sort = task.Sort,
        Claimed = book.Claimed.Contains(task.ID),
        IconRes = task.IconRes ?? "",
    };

    /// <summary>One player's copy.</summary>
    private sealed class Book
    {
        /// <summary>By page, 1 for silver and 2 for gold.</summary>
        public Dictionary<int, int> Stamps { get; set; } = [];

        /// <summary>The tasks that have paid.</summary>
        public List<int> Claimed { get; set; } = [];
    }
}
