using System.Globalization;
using DefProto;
using Tables;
using Stamp = DefProto.ParkGuide.Types.FacilityRecordType;

namespace Server;

/// <summary>A guide to the park's rides. Players who collect enough stamps in it get free avatars.</summary>
public sealed class GuideBook(ParkServer server) : Feature(server)
{
    private const string SaveKind = "guide";

    private static readonly Refusal NoStamp = new("OBE-340", "there is no such stamp");
    private static readonly Refusal NotPlayed = new("OBE-341", "the player has not been there");
    private static readonly Refusal NoPrize = new("OBE-342", "the prize is not there for the player");

    private readonly Dictionary<long, HashSet<FacilityType>> usedRides = [];

    /// <summary>The id of the newest page of each type, so that clients notice new pages.</summary>
    internal Dictionary<int, int> NewestPageIds =>
        Pages.Where(IsPageCurrent).GroupBy(page => page.Type).ToDictionary(kind => kind.Key, kind => kind.Max(page => page.ID));

    private List<TableParkGuide> Pages => Server.Tables.Get<TableParkGuide>()?.Rows ?? [];

    [Route("game.parkguide.info")]
    public SCParkGuideInfo GetBookInfo(Player player, CSParkGuideInfo request) => new() { Info = ToMessage(LoadBook(player)) };

    /// <summary>Gives a player a stamp for a ride. They get the golden one only after using the ride.</summary>
    [Route("game.parkguide.facility")]
    public Answer<SCParkGuideFacility> StampRidePage(Player player, CSParkGuideFacility request)
    {
        if (request.Typ is not (Stamp.FrtOpen or Stamp.FrtPlayed)) return NoStamp;
        if (request.Typ == Stamp.FrtPlayed && !HasUsedRide(player, request.FacilityType)) return NotPlayed;
        AddStamp(player, ParkGuideType.PgtFacility, request.FacilityType, request.Typ);
        return new SCParkGuideFacility();
    }

    [Route("game.parkguide.taskClaim", RequiresDisk = true)]
    public Answer<SCParkGuideTaskClaim> ClaimPrize(Player player, CSParkGuideTaskClaim request)
    {
        var book = LoadBook(player);
        if (Server.Tables.Get<TableParkGuideTask>()?.Find(request.TaskId) is not { } task
            || task.RewardSkin?.Contains(request.RewardSkinId) != true
            || book.Claimed.Contains(task.ID) || CountStamps(book, task.Type) < task.CompleteNum
            || !Server.Get<Goods>().TryAwardAvatar(player, request.RewardSkinId)) return NoPrize;
        book.Claimed.Add(task.ID);
        SaveBook(player, book);
        return new SCParkGuideTaskClaim();
    }

    /// <summary>Returns where the guide book takes players who want to use a ride.</summary>
    internal Vector3 GetRidePosition(FacilityType ride) =>
        Pages.Find(page => page.FacilityType == (int)ride)?.AutoPos is [var x, var y, var z] ? new Vector3(x, y, z) : default;

    internal FacilityType FindNearestRide(Vector3 position) =>
        (FacilityType)(
            Rides.MinBy(page => Vector3.Distance(position, GetRidePosition((FacilityType)page.FacilityType)))?.FacilityType ?? 0);

    /// <summary>Returns directions to a ride as text, or null if the guide book has no page for it.</summary>
    /// <param name="placeName">The name of the place where the ride is.</param>
    internal string? DescribeWayToRide(FacilityType ride, string placeName)
    {
        if (Rides.FirstOrDefault(page => page.FacilityType == (int)ride)?.Title is not { } title) return null;
        var place = title.StartsWith(placeName, StringComparison.Ordinal) ? placeName
            : title.Contains(placeName, StringComparison.Ordinal) ? title
            : $"{title}在{placeName}，";
        return $"{place}就在广场的{GetCompassDirection(GetRidePosition(ride))}边。打开图鉴，点“带我去”，它会领你过去！";
    }

    private IEnumerable<TableParkGuide> Rides => Pages.Where(page => page is { Type: (int)ParkGuideType.PgtFacility, AutoPos: not null });

    /// <summary>Returns the compass direction of a position, as seen from the centre of the park.</summary>
    private static string GetCompassDirection(Vector3 position)
    {
        string[] directions = ["北", "东北", "东", "东南", "南", "西南", "西", "西北"];
        return directions[(int)MathF.Round(Angle.GetYaw(position) / 45 + directions.Length) % directions.Length];
    }

    /// <summary>Describes what the player needs for the next free avatar. Returns null if there are none left.</summary>
    internal string? DescribeNextPrize(Player player)
    {
        var book = LoadBook(player);
        var tasks = (Server.Tables.Get<TableParkGuideTask>()?.Rows ?? []).Where(task => !book.Claimed.Contains(task.ID)).ToList();
        if (tasks.Exists(task => CountStamps(book, task.Type) >= task.CompleteNum)) return "🎁 你有一套免费的新形象还没领！打开图鉴，点一下礼盒。";
        if (tasks.MinBy(task => task.CompleteNum - CountStamps(book, task.Type)) is not { } next) return null;
        var (stamp, way) = next.Type == (int)Stamp.FrtPlayed ? ("金", "玩") : ("银", "逛");
        return $"🎁 再{way}{next.CompleteNum - CountStamps(book, next.Type)}个项目，集齐{next.CompleteNum}枚{stamp}印章，就能免费挑一套新形象。打开图鉴，点“带我去”。";
    }

    public override void OnLogout(Player player) => usedRides.Remove(player.Uid);

    /// <summary>Records that a player is using a ride, so that they can get its golden stamp.</summary>
    public void RecordRide(Player player, FacilityType ride)
    {
        if (player is Resident) return;
        if (!usedRides.TryGetValue(player.Uid, out var kinds)) usedRides[player.Uid] = kinds = [];
        kinds.Add(ride);
        // Add the golden stamp here, because clients don't request it for these two rides.
        if (ride is FacilityType.TpopUpBucket or FacilityType.Tparkour) AddStamp(player, ParkGuideType.PgtFacility, ride, Stamp.FrtPlayed);
        AddStamp(player, ParkGuideType.PgtActivity, ride, Stamp.FrtPlayed);
    }

    private static long ParseUnixTime(string? text) =>
        DateTimeOffset.TryParse(text, CultureInfo.InvariantCulture, DateTimeStyles.AssumeLocal, out var time)
            ? time.ToUnixTimeMilliseconds()
            : 0;

    private static Stamp GetStamp(Book book, TableParkGuide page) =>
        // The page about free avatars gets its stamp when the player claims the first one.
        page.Type == (int)ParkGuideType.PgtTask ? book.Claimed.Count > 0 ? Stamp.FrtPlayed : Stamp.FrtIdle
        : (Stamp)book.Stamps.GetValueOrDefault(page.ID);

    private bool HasUsedRide(Player player, FacilityType ride) =>
        usedRides.GetValueOrDefault(player.Uid)?.Contains(ride) == true || ride switch
        {
            FacilityType.Tparkour => player.Scene?.Type == "parkour",
            FacilityType.Tpuzzle => player.Scene?.Type is "eliminate" or "eliminate_2",
            _ => false,
        };

    private bool IsPageCurrent(TableParkGuide page)
    {
        var now = Server.Clock.Date.ToUnixTimeMilliseconds();
        return page.ActivityEnd is null || (ParseUnixTime(page.ActivityStart) <= now && now < ParseUnixTime(page.ActivityEnd));
    }

    private void AddStamp(Player player, ParkGuideType pageType, FacilityType ride, Stamp stamp)
    {
        if (Pages.Find(page => page.Type == (int)pageType && page.FacilityType == (int)ride && IsPageCurrent(page)) is not { } page) return;
        var book = LoadBook(player);
        if (book.Stamps.GetValueOrDefault(page.ID) >= (int)stamp) return;
        book.Stamps[page.ID] = (int)stamp;
        SaveBook(player, book);
    }

    private Book LoadBook(Player player) => Server.Accounts.Load<Book>(player.Uid, SaveKind) ?? new Book();

    private void SaveBook(Player player, Book book)
    {
        Server.Accounts.Save(player.Uid, SaveKind, book);
        player.Push("game.parkguide.info_push", new SCParkGuideInfoPush { Info = ToMessage(book) });
    }

    /// <summary>Returns how many stamps of a type a player has. A golden stamp also counts as a silver one.</summary>
    private int CountStamps(Book book, int minStamp) => Pages.Count(page => book.Stamps.GetValueOrDefault(page.ID) >= minStamp);

    private ParkGuide.Types.Info ToMessage(Book book)
    {
        var info = new ParkGuide.Types.Info();
        info.ParkGuideMaxId.Add(NewestPageIds);
        foreach (var page in Pages.Where(IsPageCurrent)) info.Clauses.Add(page.ID, ToMessage(book, page));
        foreach (var task in Server.Tables.Get<TableParkGuideTask>()?.Rows ?? []) info.Tasks.Add(task.ID, ToMessage(book, task));
        return info;
    }

    private static ParkGuideClause ToMessage(Book book, TableParkGuide page) => new()
    {
        GuideId = page.ID,
        Version = page.Version,
        Type = (ParkGuideType)page.Type,
        FacilityType = (FacilityType)page.FacilityType,
        ActivityStart = ParseUnixTime(page.ActivityStart),
        ActivityEnd = ParseUnixTime(page.ActivityEnd),
        AutoPos = page.AutoPos is [var x, var y, var z] ? new DefProto.Vector3 { X = x, Y = y, Z = z } : null,
        LocalRes = page.LocalRes?.FirstOrDefault() ?? "",
        RemoteRes = page.RemoteRes?.FirstOrDefault() ?? "",
        Sort = page.Sort,
        Title = page.Title ?? "",
        Describe = page.Describe ?? "",
        State = GetStamp(book, page),
    };

    private ParkGuideTask ToMessage(Book book, TableParkGuideTask task) => new()
    {
        TaskId = task.ID,
        ProcessType = (ParkGuide.Types.TaskProcessType)task.Type,
        Progress = Math.Min(CountStamps(book, task.Type), task.CompleteNum),
        Complete = task.CompleteNum,
        RewardType = (ParkGuide.Types.RewardType)task.RewardType,
        RewardSkinList = { task.RewardSkin ?? [] },
        Version = task.Version,
        Describe = task.Describe ?? "",
        Sort = task.Sort,
        Claimed = book.Claimed.Contains(task.ID),
        IconRes = task.IconRes ?? "",
    };

    /// <summary>A player's stamps and the prizes that they have claimed.</summary>
    private sealed class Book
    {
        /// <summary>The stamp on each page, by the page's id. 1 is silver, and 2 is golden.</summary>
        public Dictionary<int, int> Stamps { get; set; } = [];

        /// <summary>Ids of the tasks whose prize the player has claimed.</summary>
        public List<int> Claimed { get; set; } = [];
    }
}
