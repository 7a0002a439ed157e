using DefProto;
using Tables;

namespace Server;

/// <summary>Lets residents be friends with players and exchange private messages with them.</summary>
public sealed class ResidentFriends : Feature
{
    internal const string AccountPrefix = "resident:";
    private const string SaveKind = "visit";
    private static readonly TimeSpan MinNightLength = TimeSpan.FromHours(6);
    private static readonly TimeSpan DailyMessageCheckInterval = TimeSpan.FromMinutes(10);
    private static readonly TimeSpan WelcomeDelay = TimeSpan.FromMinutes(1);
    private static readonly TimeSpan TypingTime = TimeSpan.FromSeconds(1.5);

    /// <summary>The time at which each resident will have finished writing to a player.</summary>
    private readonly Dictionary<(long Player, long Resident), DateTimeOffset> busyUntil = [];
    private readonly List<Draft> drafts = [];

    public ResidentFriends(ParkServer server) : base(server) =>
        server.Clock.RunEvery(DailyMessageCheckInterval, () => server.Players.Where(player => player.Scene is not null), SendDailyMessage);

    internal IEnumerable<PlayerSummary> All =>
        Server.Get<Residents>().All.Take(ResidentProfile.All.Length).Select(one => PlayerSummary.FromAccount(one.Account));

    internal static bool IsResident(long uid) => uid >= Residents.FirstUid && uid < Residents.FirstUid + ResidentProfile.All.Length;

    /// <summary>Returns whether an account name is reserved for residents, so that no player can log in with it.</summary>
    internal static bool IsResidentAccount(string account) => account.StartsWith(AccountPrefix, StringComparison.Ordinal);

    /// <summary>Returns the resident with this uid, or null. Residents without a profile of their own can't be friends.</summary>
    internal PlayerSummary? Find(long uid) =>
        IsResident(uid) && Server.Get<Residents>().Find(uid) is { } resident ? PlayerSummary.FromAccount(resident.Account) : null;

    internal PlayerSummary? Find(string account) =>
        IsResidentAccount(account) && Server.Get<Residents>().Find(account) is { } resident ? Find(resident.Uid) : null;

    /// <summary>Lets residents answer the player's last message to them if they haven't done so yet.</summary>
    public override void OnLogin(Player player)
    {
        foreach (var (uid, contact) in Server.Get<Friends>().LoadContacts(player.Uid))
        {
            if (contact.IsFriend
                && Server.Get<Residents>().Find(uid) is { } friend
                && Server.Accounts.GetMessages(player.Uid, uid, 0, 1) is [var last]
                && last.Sender == player.Uid) LetResidentAnswerMessage(player, friend, last.Message);
        }
    }

    /// <summary>Sends residents' unfinished messages now, so that the player finds them at the next login.</summary>
    public override void OnLogout(Player player)
    {
        foreach (var draft in drafts.FindAll(draft => draft.To == player)) SendDraft(draft);
        for (var resident = Residents.FirstUid; IsResident(resident); resident++) busyUntil.Remove((player.Uid, resident));
    }

    /// <summary>Makes a resident the first friend of a new player. The resident sends them a welcome message.</summary>
    internal void GiveFirstFriend(Player newPlayer) => Server.Clock.RunAfter(WelcomeDelay, () =>
    {
        if (Server.Find(newPlayer.Uid) != newPlayer) return;
        if (newPlayer.Scene?.Players.OfType<Resident>().Where(resident => IsResident(resident.Uid)).MinBy(resident => resident.Uid)
                is not { } friend
            || Server.Get<Sessions>().IsChoosingAvatar(newPlayer))
        {
            GiveFirstFriend(newPlayer);
            return;
        }
        if (Server.Get<Friends>().AreFriends(newPlayer.Uid, friend.Uid)) return;
        Server.Get<Friends>().MakeFriends(newPlayer.Uid, friend.Uid);
        SendAfterTyping(
            newPlayer, friend, TimeSpan.FromSeconds(1),
            $"欢迎来到星屿游苑！我是{friend.Name}。告诉你一个小秘密：走到三个项目的入口看一看，就能免费挑一套新形象！打开图鉴，点“带我去”，它会领着你走。有什么想问的，随时写信给我～");
    });

    /// <summary>Sends a player one private message a day. Their resident friends take turns writing it.</summary>
    internal void SendDailyMessage(Player player)
    {
        var (now, day) = (Server.Clock.Milliseconds, Server.Clock.Today);
        var last = Server.Accounts.Load<Visit>(player.Uid, SaveKind);
        if (last?.Day == day || now - last?.Last < MinNightLength.TotalMilliseconds) return;
        Server.Accounts.Save(player.Uid, SaveKind, new Visit { Last = now, Day = day });
        var friendUids = Server.Get<Friends>().LoadContacts(player.Uid)
            .Where(entry => IsResident(entry.Key) && entry.Value.IsFriend && !Server.Get<Friends>().HasBlocked(player.Uid, entry.Key))
            .Select(entry => entry.Key).Order().ToArray();
        if (last is null || friendUids.Length == 0) return;
        if (Server.Get<Residents>().Find(friendUids[(day + player.Uid) % friendUids.Length]) is { } friend)
            SendAfterTyping(
                player, friend, TimeSpan.FromSeconds(8), DailyMessages.CreateMessage(friend.Profile, player.Uid, day, friendUids.Length));
    }

    /// <summary>Lets a resident accept a player's friend request after a moment.</summary>
    internal void LetResidentAcceptRequest(Player requester, Resident resident) => Server.Clock.RunAfter(PickThinkingTime(), () =>
    {
        if (Server.Get<Friends>().AreFriends(requester.Uid, resident.Uid)) return;
        Server.Get<Friends>().MakeFriends(requester.Uid, resident.Uid);
        SendAfterTyping(requester, resident, TimeSpan.FromSeconds(1), "我们是好友啦！" + resident.Profile.About);
    });

    /// <summary>Lets a resident answer a player's private message after a moment.</summary>
    internal void LetResidentAnswerMessage(Player player, Resident resident, ImMessage message) =>
        SendAfterTyping(player, resident, PickThinkingTime(), ChooseAnswer(player, resident, message));

    private TimeSpan PickThinkingTime() => TimeSpan.FromSeconds(2 + 2.5 * Server.Random.NextDouble());

    private void SendAfterTyping(Player player, Resident resident, TimeSpan delay, string text)
    {
        var pair = (player.Uid, resident.Uid);
        var now = Server.Clock.Now;
        // Send the message after the resident's earlier ones, so that the answers arrive in the right order.
        var done = busyUntil[pair] = busyUntil.TryGetValue(pair, out var before) && before + TypingTime > now + delay
            ? before + TypingTime
            : now + delay;
        var draft = new Draft(player, () =>
        {
            var answer = new ImMessage { Kind = ImMessage.Types.Kind.Text, Text = string.Format(text, player.Name) };
            Server.Get<PrivateMessages>()
                .DeliverMessage(PlayerSummary.FromAccount(resident.Account), PlayerSummary.FromAccount(player.Account), answer);
        });
        drafts.Add(draft);
        Server.Clock.RunAfter(done - now, () => SendDraft(draft));
    }

    private void SendDraft(Draft draft)
    {
        if (drafts.Remove(draft)) draft.Deliver();
    }

    private string ChooseAnswer(Player player, Resident resident, ImMessage message)
    {
        var answers = message.Kind switch
        {
            ImMessage.Types.Kind.Picture => ["哇，这张拍得真好看！我要收藏起来。", "这是在哪里拍的？我也想去！"],
            ImMessage.Types.Kind.Voice => ["我这边太吵了，听不清，写给我好不好？", "哎呀，我没带耳机，打字告诉我吧～"],
            ImMessage.Types.Kind.Gift => [$"哇，{message.GiftName}！谢谢{{0}}，我太喜欢了！", $"你送的{message.GiftName}我会好好收着的～"],
            _ => Server.Get<ResidentReplies>().FindAnswers(player, resident, message.Text, isListening: true),
        };
        return Server.Get<ResidentReplies>().ChooseAnswer(player, answers);
    }

    /// <summary>A message that a resident is still writing to a player.</summary>
    private sealed record Draft(Player To, Action Deliver);

    /// <summary>A player's latest visit. Last is its time, in Unix milliseconds.</summary>
    private sealed class Visit
    {
        public long Last { get; set; }

        public int Day { get; set; }
    }
}
