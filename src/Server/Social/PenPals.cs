using DefProto;
using Tables;

namespace Server;

/// <summary>The residents as friends: they say yes to a friendship, and answer what they are written.</summary>
public sealed class PenPals(ParkServer server) : Feature(server)
{
    private const float Nearby = 10;
    internal const string AccountStart = "resident:";
    private const string Kept = "visit";
    private static readonly TimeSpan ANight = TimeSpan.FromHours(6);
    private static readonly TimeSpan FirstLook = TimeSpan.FromMinutes(1);
    private static readonly TimeSpan Typing = TimeSpan.FromSeconds(1.5);

    private static readonly string[] Whereabouts = ["在哪", "哪里找你", "在干嘛", "在做什么", "干什么呢"];

    private static readonly (string[] Words, Func<Character, string[]> Answers)[] Topics =
    [
        (["你是谁", "名字", "叫什么", "介绍"], who => [who.About]),
        (["喜欢什么", "爱好", "你喜欢", "爱玩"], who => [who.Likes]),
        (["晚安", "再见", "拜拜", "bye", "下次见"], _ => ["再见，{0}，路上小心～", "拜拜！下次再聊！", "好，{0}早点休息。"]),
        (["谢谢", "感谢", "多谢"], _ => ["不用客气！", "跟我还说什么谢谢呀，{0}。", "能帮上忙就好～"]),
        (["难过", "不开心", "伤心", "好累", "孤单"], _ => ["{0}，先坐下来歇一会儿，我陪你聊。", "抱抱你。要不要去摩天轮上吹吹风？", "没关系，今天不顺，明天再来。"]),
        (["一起玩", "一起去", "来找我", "陪我"], _ => ["好呀！你挑个项目，我站在你旁边的时候，点“邀请好友”选我就行。"]),
        (["好吃", "饿", "吃什么", "吃饭"], _ => ["说到吃的，爆米花配汽水，绝了。", "我也有点饿了，{0}请客吗？哈哈。"]),
        (["天气", "下雨", "太阳"], _ => ["今天这天气，就该在外面玩一整天。", "抬头看看，云走得很慢。"]),
        (["哈哈", "😂", "笑死", "嘻嘻"], _ => ["哈哈哈，看你这么开心我也开心！", "笑什么呢，也讲给我听听～"]),
        (Whereabouts, who => [who.Whereabouts]),
        (["你好", "嗨", "在吗", "hi", "hello", "早上好", "晚上好"], who => [who.Hello]),
    ];

    /// <summary>When each has written what they are writing now.</summary>
    private readonly Dictionary<(long Player, long Resident), DateTimeOffset> busyUntil = [];
    private readonly List<Draft> drafts = [];
    private readonly Dictionary<(long Player, long Resident), string> lastWords = [];

    internal IEnumerable<Person> All => Server.Get<Residents>().All.Take(Character.All.Length).Select(one => Person.Of(one.Account));

    internal static bool IsResident(long uid) => uid >= Residents.FirstUid && uid < Residents.FirstUid + Character.All.Length;

    /// <summary>No player may come under a name that belongs to the residents.</summary>
    internal static bool IsTaken(string account) => account.StartsWith(AccountStart, StringComparison.Ordinal);

    /// <summary>Somebody who lives here; none for who only passes the time here, and writes to nobody.</summary>
    internal Person? Find(long uid) => IsResident(uid) && Server.Get<Residents>().Find(uid) is { } resident ? Person.Of(resident.Account) : null;

    internal Person? Find(string account) => IsTaken(account) && Server.Get<Residents>().Find(account) is { } resident ? Find(resident.Uid) : null;

    /// <summary>Who goes before the answer is written finds it when they come back.</summary>
    public override void OnLogout(Player player)
    {
        foreach (var letter in drafts.FindAll(letter => letter.To == player)) Send(letter);
        for (var resident = Residents.FirstUid; IsResident(resident); resident++)
        {
            busyUntil.Remove((player.Uid, resident));
            lastWords.Remove((player.Uid, resident));
        }
    }

    /// <summary>The first friend of whoever is new, and their first letter: once they have looked around.</summary>
    internal void Welcome(Player player) => Server.Clock.After(FirstLook, () =>
    {
        if (Server.Find(player.Uid) != player) return;
        // Who has the name of one is welcomed by the next.
        var host = Server.Get<Residents>().All.FirstOrDefault(resident => resident.Who.Name != player.Account.User.NickName);
        if (host is null || Server.Get<Friends>().AreFriends(player.Uid, host.Uid)) return;
        if (host.Scene is null || host.Scene != player.Scene || Server.Get<Sessions>().IsChoosing(player))
        {
            Welcome(player);
            return;
        }
        Server.Get<Friends>().Join(player.Uid, host.Uid);
        Write(
            player, host, TimeSpan.FromSeconds(1), $"欢迎来到星屿游苑！我是{host.Who.Name}。告诉你一个小秘密：走到三个项目的入口看一看，就能免费挑一套新形象！打开图鉴，点“带我去”，它会领着你走。有什么想问的，随时写信给我～");
    });

    /// <summary>A friend writes to whoever comes on another day, one after the other.</summary>
    internal void Miss(Player player, IEnumerable<long> friends)
    {
        var (now, day) = (Server.Clock.Milliseconds, Server.Clock.Today);
        var last = Server.Accounts.Load<Visit>(player.Uid, Kept);
        if (last?.Day == day || now - last?.Last < ANight.TotalMilliseconds) return;
        Server.Accounts.Save(player.Uid, Kept, new Visit { Last = now, Day = day });
        if (last is null || friends.Where(IsResident).Order().ToArray() is not { Length: > 0 } known) return;
        if (Server.Get<Residents>().Find(known[(day + player.Uid) % known.Length]) is { } friend)
            Write(player, friend, TimeSpan.FromSeconds(8), DailyLetters.Write(friend.Who, player.Uid, day, known.Length));
    }

    /// <summary>Says yes after a moment.</summary>
    internal void Accept(Player player, Resident resident) => Server.Clock.After(ThinkingTime(), () =>
    {
        if (Server.Get<Friends>().AreFriends(player.Uid, resident.Uid)) return;
        Server.Get<Friends>().Join(player.Uid, resident.Uid);
        Write(player, resident, TimeSpan.FromSeconds(1), "我们是好友啦！" + resident.Who.About);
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
            var answer = new ImMessage { Kind = ImMessage.Types.Kind.Text, Text = string.Format(text, player.Account.User.NickName) };
            Server.Get<Letters>().Deliver(Person.Of(resident.Account), Person.Of(player.Account), answer);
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
        var who = resident.Who;
        var answers = message.Kind switch
        {
            ImMessage.Types.Kind.Picture => ["哇，这张拍得真好看！我要收藏起来。", "这是在哪里拍的？我也想去！"],
            ImMessage.Types.Kind.Voice => ["我这边太吵了，听不清，写给我好不好？", "哎呀，我没带耳机，打字告诉我吧～"],
            ImMessage.Types.Kind.Gift => [$"哇，{message.GiftName}！谢谢{{0}}，我太喜欢了！", $"你送的{message.GiftName}我会好好收着的～"],
            _ when Advice.About(message.Text) is { } advice => advice,
            _ when Advice.Mentions(message.Text, Whereabouts) && IsBeside(player, resident) => ["就在你旁边呀，回头看看！", "{0}，我看到你啦，就在你身边～"],
            _ => Array.Find(Topics, topic => Advice.Mentions(message.Text, topic.Words)).Answers?.Invoke(who) ?? who.Thoughts,
        };
        // Nobody says the same thing twice in a row, as long as they have something else to say.
        var last = lastWords.GetValueOrDefault((player.Uid, resident.Uid));
        var fresh = answers.Where(answer => answer != last).ToArray();
        if (fresh.Length == 0) fresh = who.Thoughts;
        return lastWords[(player.Uid, resident.Uid)] = fresh[Server.Random.Next(fresh.Length)];
    }

    private static bool IsBeside(Player player, Resident resident) =>
        resident.Scene is { } scene && scene == player.Scene && Vector3.Distance(resident.Position, player.Position) < Nearby;

    /// <summary>What a resident is writing to somebody.</summary>
    private sealed record Draft(Player To, Action Deliver);

    /// <summary>When a player first came on their last day here, in Unix milliseconds.</summary>
    private sealed class Visit
    {
        public long Last { get; set; }

        public int Day { get; set; }
    }
}
