using DefProto;
using Tables;

namespace Server;

/// <summary>The people who are always in the park, and others who come along for a game.</summary>
public sealed partial class Residents : Feature
{
    private const long FirstUid = 900_001;
    private const long FirstPosted = 990_001;

    /// <summary>In a park with so many residents some wait where two are needed.</summary>
    private const int Crowd = 8;

    private static readonly TimeSpan LookTime = TimeSpan.FromSeconds(5);

    private static readonly string[] Names = ["小满", "阿福", "糖糖", "老船长", "米朵", "豆花", "晚星", "大熊", "青柠", "乐乐", "云朵", "阿舟"];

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
        server.Clock.Every(LookTime, () => all.Values.Where(resident => resident is { Scene: null, IsBusy: false }), SendHome);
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
            if (Find(uid) is { Scene: null } away && !Server.Get<Scenes>().IsOpen(away.Home!))
            {
                away.Home = scene;
                continue;
            }
            while (all.ContainsKey(uid)) uid += Server.Options.Residents;
            Settle(scene, Names[i % Names.Length], PickStart(scene), uid: uid);
        }
    }

    /// <summary>Has somebody new live in a scene; none when there is no look for them.</summary>
    /// <param name="stroll">Picks where they walk to next; without it they go about the whole park.</param>
    internal Resident? Settle(Scene scene, string name, Vector3 place, Func<Vector3>? stroll = null, long uid = 0)
    {
        if (Server.Tables.Get<TableAvatar>()?.Rows is not { Count: > 0 }) return null;
        var resident = Make(name, uid == 0 ? ++lastGuest : uid);
        (resident.Home, resident.Stroll) = (scene, stroll);
        Put(resident, FindRoom(scene, place, null), Server.Random.Next(360));
        all.Add(resident.Uid, resident);
        // The park may open anew while they still play with somebody from the last one.
        if (FindAway().FirstOrDefault(other => other.Account.User.NickName == name) is { } away)
        {
            resident.Occupation = new Absence(away);
            return resident;
        }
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
            Settle(scene, name, place(), place, uid);
        }
    }

    /// <summary>Has a resident stand somewhere else at once.</summary>
    internal void Place(Resident resident, Scene scene, Vector3 place, float? yaw = null)
    {
        resident.Goal = null;
        Put(resident, FindRoom(scene, place, resident), yaw ?? Server.Random.Next(360));
        if (resident.Scene == scene) scene.Move(resident);
    }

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
    /// from a game doesn't hear the same again, and who runs a race with the player doesn't turn round to wave.
    /// </summary>
    public override void OnJoined(Scene scene, Player player)
    {
        if (player is not Resident) GiveWay();
        if (player is Resident
            || scene.Players.OfType<Resident>()
                .Where(host => all.ContainsKey(host.Uid) && !host.IsBusy && !greeting.Contains(host))
                .MinBy(host => Vector3.Distance(host.Position, player.Position)) is not { } host
            || !welcomes.Add((host.Uid, player.Uid)))
            return;
        greeting.Add(host);
        Greet(scene, host, player);
    }

    private void Greet(Scene scene, Resident host, Player player) =>
        Server.Clock.After(TimeSpan.FromSeconds(4 + Server.Random.Next(4)), () =>
        {
            var isHere = player.Scene == scene && host.Scene == scene;
            // Whoever still chooses a look may take another name, too.
            if (isHere && Server.Get<Sessions>().IsChoosing(player))
            {
                Greet(scene, host, player);
                return;
            }
            greeting.Remove(host);
            if (!isHere) return;
            Face(host, player.Position);
            Wave(host);
            Server.Get<Chat>().Say(
                host, string.Format(Character.Of(host.Account.User.NickName).Hello, player.Account.User.NickName),
                CSSceneChat.Types.Type.Scene, isAsked: false);
        });

    /// <summary>
    /// Somebody who takes an empty seat at a mini-game. No player has their name, nobody there has their look as far as there are enough,
    /// and nobody is in two places: who lives here and has nothing to do comes along from there, and is home again when the game lets them
    /// go.
    /// </summary>
    internal Resident Invite(IEnumerable<Player> others)
    {
        var taken = others.Select(other => other.Describe()).ToList();
        var busy = all.Values.Where(resident => !IsIdle(resident)).Select(resident => resident.Account.User.NickName);
        var free = Character.All.Select(who => who.Name)
            .Except(taken.Select(other => other.NickName)).Except(Server.Get<Friends>().KnownNames())
            .Except(busy).Except(FindTaken(others)).ToList();
        // When all who live here are taken, some visitor joins in.
        if (free.Count == 0) free = [.. Character.All.Select(_ => $"{Sessions.Visitor}{Server.Random.Next(1000, 10_000)}")];
        Predicate<string>[] wishes =
        [
            name => FindNeighbour(name)?.Scene is not { HasGuests: true }, Names.Contains,
            name => taken.TrueForAll(other => other.Avatar != LookOf(name)),
        ];
        foreach (var wish in wishes)
            if (free.FindAll(wish) is { Count: > 0 } better) free = better;
        var chosen = free[Server.Random.Next(free.Count)];
        if (FindNeighbour(chosen) is not { } neighbour || !IsIdle(neighbour)) return Make(chosen, ++lastGuest);
        Server.Get<Scenes>().Leave(neighbour);
        return neighbour;
    }

    /// <summary>The names of those who have no time: they are with a player elsewhere, or are the partner of somebody else.</summary>
    internal IEnumerable<string> FindTaken(IEnumerable<Player> company) =>
        Server.Players.Except(company).Select(player => Server.Get<Couples>().FindPartner(player.Uid)?.NickName).OfType<string>()
            .Concat(FindAway().Select(resident => resident.Account.User.NickName));

    /// <summary>Somebody whom a player knows, under the uid that they know. Nobody sees them in the park meanwhile.</summary>
    internal Resident Invite(string name, long uid)
    {
        var known = Make(name, uid);
        if (FindNeighbour(name) is not { } neighbour) return known;
        Server.Get<Scenes>().Leave(neighbour);
        if (neighbour.Uid == uid) return neighbour;
        neighbour.Occupation = new Absence(known);
        return known;
    }

    /// <summary>Whoever was elsewhere for a game goes back to where they live, if that is still there.</summary>
    internal void SendHome(Resident resident)
    {
        Server.Get<Scenes>().Leave(resident);
        if (resident.Home is not { } home || !Server.Get<Scenes>().IsOpen(home))
        {
            all.Remove(resident.Uid);
            return;
        }
        Place(resident, home, resident.Stroll?.Invoke() ?? PickStart(home));
        Server.Get<Scenes>().Enter(home, resident);
    }

    private Resident? FindNeighbour(string name) => all.Values.FirstOrDefault(resident => resident.Account.User.NickName == name);

    /// <summary>Those who are with a player elsewhere, or about to be.</summary>
    private IEnumerable<Resident> FindAway() =>
        Server.Get<Scenes>().All.SelectMany(scene => scene.Players.OfType<Resident>().Where(resident => resident.Home != scene))
            .Concat(Server.Get<Houses>().FindGuests());

    private bool IsIdle(Resident resident) =>
        all.ContainsKey(resident.Uid)
            && resident is { IsBusy: false, IsPosted: false, Errand: null, Scene: not null }
            && !Server.Get<VoiceChannels>().IsTalking(resident);

    /// <summary>How somebody looks who lives here, whether they are met or write; a visitor looks like one of them.</summary>
    internal int LookOf(string name) =>
        Server.Tables.Get<TableAvatar>()?.Find((Array.Find(Character.All, who => who.Name == name) ?? LikeOf(name)).Look)?.ID ?? 0;

    private static Character LikeOf(string visitor) => Character.All[visitor.Sum(letter => letter) % Character.All.Length];

    private Resident Make(string name, long uid)
    {
        // Who comes from a player's letters has a lower uid.
        var number = (int)Math.Abs(uid - FirstUid);
        var user = new User { Uid = uid, NickName = name, Sex = number % 2 == 0 ? UserSex.UsFemale : UserSex.UsMale };
        user.Roles.Add(new Role { Uid = user.Uid, NickName = user.NickName, Avatar = LookOf(name) });
        return new Resident(new Account($"resident {user.Uid}", user));
    }
}
