using DefProto;
using Tables;

namespace Server;

/// <summary>The residents as friends: they say yes to a friendship, and answer what they are written.</summary>
public sealed class ResidentFriends : Feature
{
    internal const string AccountStart = "resident:";
    private const string Kept = "visit";
    private const int SomeDays = 3;
    private static readonly TimeSpan ANight = TimeSpan.FromHours(6);
    private static readonly TimeSpan MissingTime = TimeSpan.FromMinutes(10);
    private static readonly TimeSpan FirstLook = TimeSpan.FromMinutes(1);
    private static readonly TimeSpan Typing = TimeSpan.FromSeconds(1.5);

    /// <summary>When each has written what they are writing now.</summary>
    private readonly Dictionary<(long Player, long Resident), DateTimeOffset> busyUntil = [];
    private readonly List<Draft> drafts = [];

    public ResidentFriends(ParkServer server) : base(server) =>
        server.Clock.Every(MissingTime, () => server.Players.Where(player => player.Scene is not null), Miss);

    internal IEnumerable<PlayerSummary> All =>
        Server.Get<Residents>().All.Take(ResidentProfile.All.Length).Select(one => PlayerSummary.Of(one.Account));

    internal static bool IsResident(long uid) => uid >= Residents.FirstUid && uid < Residents.FirstUid + ResidentProfile.All.Length;

    /// <summary>No player may come under a name that belongs to the residents.</summary>
    internal static bool IsResidentAccount(string account) => account.StartsWith(AccountStart, StringComparison.Ordinal);

    /// <summary>Somebody who lives here; none for who only passes the time here, and writes to nobody.</summary>
    internal PlayerSummary? Find(long uid) =>
        IsResident(uid) && Server.Get<Residents>().Find(uid) is { } resident ? PlayerSummary.Of(resident.Account) : null;

    internal PlayerSummary? Find(string account) =>
        IsResidentAccount(account) && Server.Get<Residents>().Find(account) is { } resident ? Find(resident.Uid) : null;

    /// <summary>Whoever lost the park before a letter was answered gets the answer now.</summary>
    public override void OnLogin(Player player)
    {
        foreach (var (uid, contact) in Server.Get<Friends>().BookOf(player.Uid))
        {
            if (contact.IsFriend
                && Server.Get<Residents>().Find(uid) is { } friend
                && Server.Accounts.Letters(player.Uid, uid, 0, 1) is [var last]
                && last.Sender == player.Uid) Read(player, friend, last.Message);
        }
    }

    /// <summary>Who goes before the answer is written finds it when they come back.</summary>
    public override void OnLogout(Player player)
    {
        foreach (var letter in drafts.FindAll(letter => letter.To == player)) Send(letter);
        for (var resident = Residents.FirstUid; IsResident(resident); resident++) busyUntil.Remove((player.Uid, resident));
    }

    /// <summary>The first friend of whoever is new, and their first letter: once they have looked around.</summary>
    internal void Welcome(Player player) => Server.Clock.After(FirstLook, () =>
    {
        if (Server.Find(player.Uid) != player) return;
        // Who has the name of one is welcomed by the next.
        var isAbsent = Server.Get<Residents>().FindHidden();
        var host = Server.Get<Residents>().All.FirstOrDefault(resident => !isAbsent(resident));
        if (host is null || Server.Get<Friends>().AreFriends(player.Uid, host.Uid)) return;
        if (host.Scene is null || host.Scene != player.Scene || Server.Get<Sessions>().IsChoosing(player))
        {
            Welcome(player);
            return;
        }
        Server.Get<Friends>().Join(player.Uid, host.Uid);
        Write(
            player, host, TimeSpan.FromSeconds(1), $"欢迎来到星屿游苑！我是{host.Name}。告诉你一个小秘密：走到三个项目的入口看一看，就能免费挑一套新形象！打开图鉴，点“带我去”，它会领着你走。有什么想问的，随时写信给我～");
    });

    /// <summary>A friend writes to whoever is here on another day, one after the other.</summary>
    internal void Miss(Player player)
    {
        var (now, day) = (Server.Clock.Milliseconds, Server.Clock.Today);
        var last = Server.Accounts.Load<Visit>(player.Uid, Kept);
        if (last?.Day == day || now - last?.Last < ANight.TotalMilliseconds) return;
        Server.Accounts.Save(player.Uid, Kept, new Visit { Last = now, Day = day, Days = (last?.Days ?? 0) + 1 });
        var known = Server.Get<Friends>().BookOf(player.Uid)
            .Where(entry => IsResident(entry.Key) && entry.Value.IsFriend && !Server.Get<Friends>().HasBlocked(player.Uid, entry.Key))
            .Select(entry => entry.Key).Order().ToArray();
        if (last is null || known.Length == 0) return;
        if (Server.Get<Residents>().Find(known[(day + player.Uid) % known.Length]) is { } friend)
            Write(player, friend, TimeSpan.FromSeconds(8), DailyMessages.Write(friend.Profile, player.Uid, day, known.Length));
    }

    /// <summary>Somebody has been here on several days.</summary>
    internal bool IsRegular(long uid) => Server.Accounts.Load<Visit>(uid, Kept) is { Days: >= SomeDays };

    /// <summary>Says yes after a moment.</summary>
    internal void Accept(Player player, Resident resident) => Server.Clock.After(ThinkingTime(), () =>
    {
        if (Server.Get<Friends>().AreFriends(player.Uid, resident.Uid)) return;
        Server.Get<Friends>().Join(player.Uid, resident.Uid);
        Write(player, resident, TimeSpan.FromSeconds(1), "我们是好友啦！" + resident.Profile.About);
    });

    /// <summary>Thinks about a message and answers it.</summary>
    internal void Read(Player player, Resident resident, ImMessage message) =>
        Write(player, resident, ThinkingTime(), Answer(player, resident, message));

    private TimeSpan ThinkingTime() => TimeSpan.FromSeconds(2 + 2.5 * Server.Random.NextDouble());

    private void Write(Player player, Resident resident, TimeSpan after, string text)
    {
        var pair = (player.Uid, resident.Uid);
        var now = Server.Clock.Now;
        // One after the other, in the order of the questions.
        var done = busyUntil[pair] = busyUntil.TryGetValue(pair, out var before) && before + Typing > now + after
            ? before + Typing
            : now + after;
        var letter = new Draft(player, () =>
        {
            var answer = new ImMessage { Kind = ImMessage.Types.Kind.Text, Text = string.Format(text, player.Name) };
            Server.Get<PrivateMessages>().Deliver(PlayerSummary.Of(resident.Account), PlayerSummary.Of(player.Account), answer);
        });
        drafts.Add(letter);
        Server.Clock.After(done - now, () => Send(letter));
    }

    private void Send(Draft letter)
    {
        if (drafts.Remove(letter)) letter.Deliver();
    }

    private string Answer(Player player, Resident resident, ImMessage message)
    {
        var answers = message.Kind switch
        {
            ImMessage.Types.Kind.Picture => ["哇，这张拍得真好看！我要收藏起来。", "这是在哪里拍的？我也想去！"],
            ImMessage.Types.Kind.Voice => ["我这边太吵了，听不清，写给我好不好？", "哎呀，我没带耳机，打字告诉我吧～"],
            ImMessage.Types.Kind.Gift => [$"哇，{message.GiftName}！谢谢{{0}}，我太喜欢了！", $"你送的{message.GiftName}我会好好收着的～"],
            _ => Server.Get<ResidentReplies>().Answer(player, resident, message.Text, isListening: true),
        };
        return Server.Get<ResidentReplies>().Choose(player, answers);
    }

    /// <summary>What a resident is writing to somebody.</summary>
    private sealed record Draft(Player To, Action Deliver);

    /// <summary>When a player first came on their last day here, in Unix milliseconds.</summary>
    private sealed class Visit
    {
        public long Last { get; set; }

        public int Day { get; set; }

        /// <summary>On how many they have come. Earlier versions didn't count them.</summary>
        public int Days { get; set; } = SomeDays;
    }
}
