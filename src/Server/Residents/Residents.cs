using DefProto;
using Tables;

namespace Server;

/// <summary>The people who are always in the park. They stroll, stop, wave, and say a word now and then.</summary>
public sealed class Residents : Feature
{
    private const float Slow = 1.4f;
    private const float Quick = 2.6f;
    private const float ArmLength = 1.5f;

    /// <summary>So far apart two can stand and both be seen.</summary>
    internal const float Room = 0.9f;
    private const int MostLooks = 20;
    private const int Emojis = 12;
    private const long FirstUid = 900_001;
    private const long FirstPosted = 990_001;

    /// <summary>In a park with so many residents some wait where two are needed.</summary>
    private const int Crowd = 8;

    private static readonly TimeSpan StepTime = TimeSpan.FromMilliseconds(200);
    private static readonly TimeSpan LookTime = TimeSpan.FromSeconds(5);
    private static readonly TimeSpan EmojiTime = TimeSpan.FromSeconds(5);

    /// <summary>So long nobody says anything again unasked.</summary>
    private static readonly TimeSpan Silence = TimeSpan.FromMinutes(4);

    private static readonly string[] Names = ["小满", "阿福", "糖糖", "老船长", "米朵", "豆花", "晚星", "大熊", "青柠", "乐乐", "云朵", "阿舟"];

    /// <summary>What the audience says before the stage.</summary>
    private readonly Sayings applause;

    /// <summary>What each has to say themselves.</summary>
    private readonly Dictionary<string, Sayings> thoughts;

    private readonly Dictionary<long, Resident> all = [];

    /// <summary>Those who are about to welcome somebody.</summary>
    private readonly HashSet<Resident> greeting = [];

    /// <summary>Who has welcomed whom since that player logged in.</summary>
    private readonly HashSet<(long Host, long Guest)> welcomes = [];
    private long lastGuest = 995_000;

    public Residents(ParkServer server) : base(server)
    {
        applause = new Sayings(
            server.Random, ["下一首唱什么好呢？", "台上的灯真亮！", "想唱歌就站到台上去～", "好听！再来一首！", "我也会唱这首，就是不敢上去…", "刚才那个转圈好帅！", "大家一起拍手！", "前排的朋友，蹲低一点点～"]);
        thoughts = Character.All.ToDictionary(who => who.Name, who => new Sayings(server.Random, who.Thoughts));
        server.Clock.Every(StepTime, () => all.Values, Step);
        server.Clock.Every(LookTime, GiveWay);
    }

    /// <summary>So many live here that some may always be taken up.</summary>
    internal bool IsCrowd => Server.Options.Residents >= Crowd;

    /// <summary>A resident by uid, or none.</summary>
    public Resident? Find(long uid) => all.GetValueOrDefault(uid);

    public override void OnOpened(Scene scene)
    {
        if (scene.Type != "park" || !scene.IsPublic) return;
        for (var i = 0; i < Server.Options.Residents; i++)
        {
            // Who was somebody's partner yesterday is the same person today.
            var uid = FirstUid + i;
            while (all.ContainsKey(uid)) uid += Server.Options.Residents;
            Settle(scene, Names[i % Names.Length], Beside(Paths.PickStart(Server.Random)), uid: uid);
        }
    }

    /// <summary>Has somebody new live in a scene; none when there is no look for them.</summary>
    /// <param name="stroll">Picks where they walk to next; without it they keep to the park's paths.</param>
    internal Resident? Settle(Scene scene, string name, Vector3 place, Func<Vector3>? stroll = null, long uid = 0)
    {
        if (Server.Tables.Get<TableAvatar>()?.Rows is not { Count: > 0 }) return null;
        var resident = Make(name, uid == 0 ? ++lastGuest : uid);
        resident.Stroll = stroll;
        Put(resident, place, Server.Random.Next(360), 0);
        all.Add(resident.Uid, resident);
        Server.Get<Scenes>().Enter(scene, resident);
        return resident;
    }

    /// <summary>Has some people wait at a place where two are needed, for whoever comes alone.</summary>
    internal void Post(Scene scene, Func<Vector3> place, params ReadOnlySpan<string> names)
    {
        if (scene.Type != "park" || !scene.IsPublic || !IsCrowd) return;
        foreach (var name in names)
        {
            // The park closes when it stays empty; whoever comes back from a long game finds the same people, and their partner among them.
            var uid = FirstPosted;
            while (all.ContainsKey(uid)) uid++;
            Settle(scene, name, FindRoom(scene, null, place), place, uid);
        }
    }

    /// <summary>Has a resident stand somewhere else at once.</summary>
    internal void Place(Resident resident, Scene? scene, Vector3 place, float? yaw = null)
    {
        resident.Goal = null;
        Put(resident, place, yaw ?? Server.Random.Next(360), 0);
        scene?.Move(resident);
    }

    /// <summary>Sends a resident somewhere. They go on to nothing else until somebody lets them.</summary>
    internal void Lead(Resident resident, Vector3 goal, float speed)
    {
        (resident.Goal, resident.Speed) = (goal, speed);
        Keep(resident);
    }

    /// <summary>Has a resident make no plans of their own for a moment.</summary>
    internal void Keep(Resident resident) => Keep(resident, TimeSpan.FromSeconds(3));

    internal void Keep(Resident resident, TimeSpan time) => resident.Until = Server.Clock.Now + time;

    public override void OnClosed(Scene scene)
    {
        foreach (var resident in all.Values.Where(resident => resident.Scene == scene).ToArray())
        {
            all.Remove(resident.Uid);
            // What they were busy with, they would go on with for ever.
            Server.Get<Scenes>().Leave(resident);
        }
    }

    /// <summary>
    /// Whoever lives here and has a player's name, or that of a player's friend, goes before one is taken for the other. Who is busy
    /// goes when they are done, and a player's partner stays.
    /// </summary>
    internal void GiveWay()
    {
        var known = Server.Get<Friends>().KnownNames();
        foreach (var resident in all.Values.Where(resident => !resident.IsBusy && known.Contains(resident.Account.User.NickName)).ToArray())
        {
            if (Server.Get<Couples>().FindPartner(resident.Uid) is not null) continue;
            all.Remove(resident.Uid);
            Server.Get<Contests>().OnLogout(resident);
            Server.Get<Scenes>().Leave(resident);
        }
    }

    public override void OnLogout(Player player) => welcomes.RemoveWhere(welcome => welcome.Guest == player.Uid);

    /// <summary>
    /// Somebody nearby greets whoever comes in; friends who come together are greeted by several. Who comes back to the same person
    /// from a game doesn't hear the same again.
    /// </summary>
    public override void OnJoined(Scene scene, Player player)
    {
        if (player is not Resident) GiveWay();
        if (player is Resident
            || scene.Players.OfType<Resident>()
                .Where(host => all.ContainsKey(host.Uid) && !greeting.Contains(host))
                .MinBy(host => Vector3.Distance(host.Position, player.Position)) is not { } host
            || !welcomes.Add((host.Uid, player.Uid)))
            return;
        greeting.Add(host);
        Server.Clock.After(TimeSpan.FromSeconds(4 + Server.Random.Next(4)), () =>
        {
            greeting.Remove(host);
            if (player.Scene != scene || host.Scene != scene) return;
            Face(host, player.Position);
            Wave(host);
            Server.Get<Chat>().Say(
                host, string.Format(Character.Of(host.Account.User.NickName).Hello, player.Account.User.NickName),
                CSSceneChat.Types.Type.Scene, isAsked: false);
        });
    }

    /// <summary>
    /// Somebody who takes an empty seat at a mini-game. No player has their name, nobody sees them walk about or play elsewhere
    /// meanwhile, and nobody there has their look, as far as there are enough; neighbours from the park come first.
    /// </summary>
    internal Resident Invite(IEnumerable<Player> others)
    {
        var taken = others.Select(other => other.Describe()).ToList();
        var seen = all.Values.Where(resident => resident.Scene is { HasGuests: true }).Concat(Server.Get<Houses>().FindGuests())
            .Select(resident => resident.Account.User.NickName).ToHashSet();
        var free = Character.All.Select(who => who.Name)
            .Except(taken.Select(other => other.NickName)).Except(Server.Get<Friends>().KnownNames()).ToList();
        Predicate<string>[] wishes =
            [name => !seen.Contains(name), Names.Contains, name => taken.TrueForAll(other => other.Avatar != LookOf(name))];
        foreach (var wish in wishes)
            if (free.FindAll(wish) is { Count: > 0 } better) free = better;
        return Make(free.Count > 0 ? free[Server.Random.Next(free.Count)] : Names[Server.Random.Next(Names.Length)], ++lastGuest);
    }

    /// <summary>Somebody whom a player knows, under their own uid.</summary>
    internal Resident Invite(string name, long uid) => Make(name, uid);

    /// <summary>Lets somebody who was elsewhere for a game go back to the park, if it is still there.</summary>
    internal void SendHome(Resident resident, Scene home)
    {
        (resident.IsBusy, resident.Goal) = (false, null);
        if (Server.Get<Scenes>().IsOpen(home))
        {
            Server.Get<Scenes>().Enter(home, resident);
            return;
        }
        Server.Get<Scenes>().Leave(resident);
        all.Remove(resident.Uid);
    }

    /// <summary>
    /// How somebody looks who lives here, whether they are met or write: neither like players who have not chosen yet, nor like
    /// their neighbours. Those of the park have the first looks, all others the last.
    /// </summary>
    internal int LookOf(string name)
    {
        var rows = Server.Tables.Get<TableAvatar>()?.Rows ?? [];
        if (rows.Count == 0) return 0;
        var looks = rows.Skip(rows.Count > 1 ? 1 : 0).Select(row => row.ID).ToList();
        var index = Math.Max(0, Array.FindIndex(Character.All, who => who.Name == name));
        return index < Names.Length ? looks[index % looks.Count] : looks[^(1 + (Character.All.Length - 1 - index) % looks.Count)];
    }

    private Resident Make(string name, long uid)
    {
        // Who comes from a player's letters has a lower uid.
        var number = (int)Math.Abs(uid - FirstUid);
        var user = new User { Uid = uid, NickName = name, Sex = number % 2 == 0 ? UserSex.UsFemale : UserSex.UsMale };
        user.Roles.Add(new Role { Uid = user.Uid, NickName = user.NickName, Avatar = LookOf(name) });
        return new Resident(new Account($"resident {user.Uid}", user));
    }

    /// <summary>Has whoever is nearest and free walk somewhere and do something there; false when nobody is.</summary>
    /// <param name="isTalkLeft">Also who would leave a talk for it.</param>
    internal bool Send(Scene scene, Vector3 place, float reach, bool isTalkLeft, Action<Resident> errand)
    {
        var free = scene.Players.OfType<Resident>().Where(resident =>
            resident is { IsBusy: false, IsPosted: false, Errand: null }
                && Vector3.Distance(resident.Position, place) <= reach
                && (isTalkLeft || !Server.Get<VoiceChannels>().IsTalking(resident)));
        if (free.MinBy(resident => Vector3.Distance(resident.Position, place)) is not { } chosen) return false;
        (chosen.Goal, chosen.Speed, chosen.Errand) = (place, Quick, () => errand(chosen));
        return true;
    }

    /// <summary>Turns somebody who stands still.</summary>
    internal static void Turn(Resident resident, float yaw)
    {
        Put(resident, resident.Position, yaw, 0);
        resident.Scene?.Move(resident);
    }

    private static void Put(Resident resident, Vector3 place, float yaw, float speed) => resident.Transform = new PlayerTransform
    {
        Position = place,
        Rotation = yaw,
        Speed = speed,
    };

    internal static void Face(Resident resident, Vector3 point)
    {
        if (resident.IsBusy || resident.Errand is not null) return;
        resident.Goal = null;
        Put(resident, resident.Position, Angle.YawOf(point - resident.Position), 0);
        resident.Scene?.Move(resident);
    }

    private void Step(Resident resident)
    {
        // Nobody has to walk for nobody.
        if (resident.Scene is not { HasGuests: true } scene || resident.IsBusy) return;
        if (resident.Goal is { } goal) Stroll(scene, resident, goal);
        else if (Server.Clock.Now >= resident.Until) Decide(scene, resident);
    }

    /// <summary>Goes on, unless two fight there: that is worth a look.</summary>
    private void Stroll(Scene scene, Resident resident, Vector3 goal)
    {
        if (Server.Get<Duels>().FindInWay(scene, resident.Position, resident.Position + Vector3.Normalize(goal - resident.Position)) is not { } duel)
        {
            Walk(resident, goal);
            return;
        }
        resident.Errand = null;
        Face(resident, duel);
        Rest(resident);
    }

    /// <summary>One step on the way to somewhere.</summary>
    internal void Walk(Resident resident, Vector3 goal)
    {
        var place = resident.Position;
        var step = resident.Speed * (float)StepTime.TotalSeconds;
        var isLast = true;
        if (resident.Scene is { Type: "park" } scene)
        {
            (goal, isLast) = Stairs.FindWay(place, goal);
            if (isLast) (goal, isLast) = Lake.FindWay(place, goal);
            (goal, var isFree) = Chessboards.FindWay(scene, place, goal);
            isLast &= isFree;
        }
        var isThere = Vector3.Distance(place, goal) <= step;
        var arrives = isThere && isLast;
        var next = isThere ? goal : place + Vector3.Normalize(goal - place) * step;
        Put(resident, next, Angle.YawOf(goal - place), arrives ? 0 : resident.Speed);
        resident.Scene!.Move(resident);
        if (!arrives) return;
        resident.Goal = null;
        if (resident.Errand is { } errand)
        {
            resident.Errand = null;
            errand();
            return;
        }
        // Most of the time they stroll on.
        if (Server.Random.Next(3) == 0) resident.Until = Server.Clock.Now + TimeSpan.FromSeconds(2 + Server.Random.Next(10));
    }

    private void Decide(Scene scene, Resident resident)
    {
        resident.Errand = null;
        if (Server.Get<Couples>().FindPartner(resident.Uid) is { } known && scene.Find(known.Uid) is { } partner)
        {
            Join(resident, partner);
            return;
        }
        switch (Server.Random.Next(24))
        {
            case 0 when Server.Clock.Now >= resident.SilentUntil:
                Server.Get<Chat>().Say(
                    resident, (scene.Type == "stage" ? applause : thoughts[resident.Account.User.NickName]).Next(),
                    CSSceneChat.Types.Type.Scene, isAsked: false);
                resident.SilentUntil = Server.Clock.Now + Silence;
                Rest(resident);
                break;
            case <= 4:
                Wave(resident);
                Rest(resident);
                break;
            default:
                resident.Goal = FindRoom(
                    scene, resident, () => resident.Stroll?.Invoke() ?? Beside(Paths.PickNext(Server.Random, resident.Position, resident.Before)));
                resident.Before = resident.Position;
                resident.Speed = Server.Random.Next(4) == 0 ? Quick : Slow;
                break;
        }
    }

    /// <summary>Nobody chooses a place where somebody stands or is about to.</summary>
    private static Vector3 FindRoom(Scene scene, Resident? resident, Func<Vector3> pick)
    {
        var place = pick();
        for (var i = 1; i < MostLooks && scene.Players.Any(IsInWay); i++) place = pick();
        return place;

        bool IsInWay(Player other) =>
            other != resident && Vector3.Distance((other as Resident)?.Goal ?? other.Position, place) < Room;
    }

    /// <summary>Partners seek each other's company.</summary>
    private void Join(Resident resident, Player partner)
    {
        var way = partner.Position - resident.Position;
        if (way.Length() < ArmLength * 1.5f || JumpCourse.Bears(partner.Position))
        {
            Face(resident, partner.Position);
            Rest(resident);
            return;
        }
        var place = partner.Position - Vector3.Normalize(way) * ArmLength;
        resident.Goal = Paths.Towards(resident.Position, place with { Y = partner.GroundHeight });
        resident.Speed = Quick;
    }

    private void Rest(Resident resident) => resident.Until = Server.Clock.Now + TimeSpan.FromSeconds(3 + Server.Random.Next(6));

    private void Wave(Resident resident)
    {
        resident.State.Emoji = 1 + Server.Random.Next(Emojis);
        resident.State.EmojiDeadLine = Server.Clock.Milliseconds + (long)EmojiTime.TotalMilliseconds;
        resident.Scene?.Move(resident);
    }

    /// <summary>Nobody walks in another's steps.</summary>
    private Vector3 Beside(Vector3 place) =>
        place + new Vector3(Server.Random.NextSingle() * 2 - 1, 0, Server.Random.NextSingle() * 2 - 1) * 1.4f;
}
