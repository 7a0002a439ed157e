using DefProto;
using Tables;

namespace Server;

/// <summary>
/// The people who live here. Each is made once, when the server starts, and has one number for good: scenes that open and close only take
/// them in and let them go.
/// </summary>
public sealed partial class Residents : Feature
{
    internal const long FirstUid = 800_001;
    private const long FirstVisitor = 995_000;
    private const string Park = "park";

    /// <summary>Those who live in the park itself; the others wait where they are needed, or live in the woods.</summary>
    private const int Neighbours = 12;

    /// <summary>In a park with so many residents some wait where two are needed.</summary>
    private const int Crowd = 8;

    private static readonly TimeSpan LookTime = TimeSpan.FromSeconds(5);

    /// <summary>In the order of <see cref="ResidentProfile.All"/>, and then those who only pass the time here.</summary>
    private readonly List<Resident> all;

    /// <summary>Those who are about to welcome somebody.</summary>
    private readonly HashSet<Resident> greeting = [];

    /// <summary>Who has welcomed whom since that player logged in.</summary>
    private readonly HashSet<(long Host, long Guest)> welcomes = [];
    private long lastVisitor = FirstVisitor;

    public Residents(ParkServer server) : base(server)
    {
        new ResidentUidMigration(server.Accounts).Run();
        applause = new ShuffledPhrases(
            server.Random, ["下一首唱什么好呢？", "台上的灯真亮！", "想唱歌就站到台上去～", "好听！再来一首！", "我也会唱这首，就是不敢上去…", "刚才那个转圈好帅！", "大家一起拍手！", "前排的朋友，蹲低一点点～"]);
        thoughts = ResidentProfile.All.ToDictionary(
            profile => profile.Name, profile => new ShuffledPhrases(server.Random, [.. profile.Thoughts, .. profile.Aloud]));
        all = [.. ResidentProfile.All.Select(
            (profile, index) => Make(profile, profile.Name, FirstUid + index, ResidentFriends.AccountStart + profile.Name))];
        while (all.Count < server.Options.Residents - Neighbours + ResidentProfile.All.Length) all.Add(MakeVisitor());
        foreach (var resident in all.Take(Neighbours).Concat(all.Skip(ResidentProfile.All.Length)).Take(server.Options.Residents))
            resident.Home = Park;
        server.Clock.Every(StepTime, () => all, Step);
        server.Clock.Every(LookTime, GoHome);
    }

    /// <summary>So many live here that some may always be taken up.</summary>
    internal bool IsCrowd => Server.Options.Residents >= Crowd;

    /// <summary>Everybody, wherever they are.</summary>
    public IReadOnlyList<Resident> All => all;

    /// <summary>A resident by uid, or none.</summary>
    public Resident? Find(long uid) => all.Find(resident => resident.Uid == uid);

    /// <summary>The same by account, as letters are addressed.</summary>
    internal Resident? Find(string account) => all.Find(resident => resident.Account.Name == account);

    /// <summary>Has some people live in a kind of scene.</summary>
    /// <param name="stroll">Picks where they walk to next, and where they are found.</param>
    internal void SetHome(string home, Func<Vector3> stroll, params IEnumerable<string> names)
    {
        foreach (var resident in all)
            if (names.Contains(resident.Name)) (resident.Home, resident.PickNextPlace) = (home, stroll);
    }

    /// <summary>Has some people wait at a place of the park where two are needed, for whoever comes alone.</summary>
    internal void Post(Func<Vector3> place, params IEnumerable<string> names)
    {
        if (IsCrowd) SetHome(Park, place, names);
    }

    /// <summary>Has a resident stand somewhere else at once.</summary>
    internal void Teleport(Resident resident, Scene scene, Vector3 place, float? yaw = null)
    {
        resident.Goal = null;
        Put(resident, FindStandingPlace(scene, place, resident), yaw ?? Server.Random.Next(360));
        if (resident.Scene == scene) scene.Move(resident);
    }

    public override void OnOpened(Scene scene)
    {
        var isAbsent = FindHidden();
        foreach (var resident in all.Where(resident => resident.Home == scene.Type && HomeOf(resident) == scene))
            if ((resident.Scene is null ? !resident.IsOccupied : IsIdle(resident)) && !MustHide(resident, isAbsent)) SendHome(resident);
    }

    public override void OnClosed(Scene scene)
    {
        foreach (var resident in scene.Players.OfType<Resident>().ToArray()) Server.Get<Scenes>().Leave(resident);
    }

    /// <summary>
    /// Whoever lives here and has a player's name, or that of a player's friend, goes before one is taken for the other, and comes back
    /// when they have gone; so does whom the park's host keeps out. Who is busy goes when they are done.
    /// </summary>
    internal void RemoveHidden() => RemoveHidden(FindHidden());

    private void RemoveHidden(Predicate<Resident> isAbsent)
    {
        foreach (var resident in all.Where(resident => resident is { Scene: not null, IsOccupied: false } && MustHide(resident, isAbsent)))
            Server.Get<Scenes>().Leave(resident);
    }

    public override void OnLogout(Player player) => welcomes.RemoveWhere(welcome => welcome.Guest == player.Uid);

    /// <summary>
    /// Somebody nearby greets whoever comes in; friends who come together are greeted by several. Who comes back to the same person
    /// from a game doesn't hear the same again, and who runs a race with the player doesn't turn round to wave.
    /// </summary>
    public override void OnJoined(Scene scene, Player player)
    {
        if (player is Resident) return;
        RemoveHidden();
        if (scene.Players.OfType<Resident>().Where(host => !host.IsOccupied && !greeting.Contains(host))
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
                host, string.Format(host.Profile.Hello, player.Name), CSSceneChat.Types.Type.Scene, isAsked: false);
        });

    /// <summary>Whoever was elsewhere goes back to where they live, if that is open.</summary>
    internal void SendHome(Resident resident)
    {
        if (HomeOf(resident) is { } home) MoveToScene(resident, home, resident.PickNextPlace?.Invoke());
        else Server.Get<Scenes>().Leave(resident);
    }

    /// <summary>Has a resident come into a scene, from wherever they are.</summary>
    internal void MoveToScene(Resident resident, Scene scene, Vector3? place = null)
    {
        Server.Get<Scenes>().Leave(resident);
        Teleport(resident, scene, place ?? PickStart(scene));
        Server.Get<Scenes>().Enter(scene, resident);
    }

    private void GoHome()
    {
        var isAbsent = FindHidden();
        RemoveHidden(isAbsent);
        // Whoever has come along with a player goes their own way after a while.
        foreach (var guest in all)
        {
            if (guest.Promise is not { } promise || promise.Until > Server.Clock.Now || guest.IsOccupied) continue;
            if (Server.Get<VoiceChannels>().FriendsOf(guest).Count > 0) continue;
            guest.Promise = null;
            if (guest.Scene is not null && guest.Scene != HomeOf(guest)) SendHome(guest);
        }
        foreach (var resident in all.Where(resident => resident is { Scene: null, IsOccupied: false } && !MustHide(resident, isAbsent))
            .ToArray())
            SendHome(resident);
    }

    /// <summary>Tells who isn't to be seen for now: whoever would be taken for a player, and whom the park's host keeps out.</summary>
    internal Predicate<Resident> FindHidden()
    {
        var (isTaken, keptOut) = (Server.Get<Friends>().TakenNames(), Server.Get<Admission>().KeptOut());
        return resident => isTaken(resident.Name) || keptOut.Contains(resident.Uid);
    }

    /// <summary>A player's partner stays whatever they are called.</summary>
    private bool MustHide(Resident resident, Predicate<Resident> isAbsent) =>
        isAbsent(resident) && Server.Get<Couples>().FindPartner(resident.Uid) is null;

    /// <summary>
    /// Of several parks the newest, where whoever comes would be alone, or the one where their partner is; none while all are closed.
    /// </summary>
    private Scene? HomeOf(Resident resident)
    {
        var homes = Server.Get<Scenes>().All.Where(scene => scene.IsPublic && scene.Type == resident.Home).ToList();
        if (homes.Count < 2) return homes.FirstOrDefault();
        var partner = Server.Get<Couples>().FindPartner(resident.Uid)?.Uid ?? 0;
        return homes.Find(home => home.Find(partner) is not null) ?? homes.MaxBy(home => home.Uid);
    }

    private Resident Make(ResidentProfile profile, string name, long uid, string account)
    {
        var user = new User { Uid = uid, NickName = name, Sex = profile.Sex };
        var look = Server.Tables.Get<TableAvatar>()?.Find(profile.Look)?.ID ?? 0;
        user.Roles.Add(new Role { Uid = uid, NickName = name, Avatar = look });
        return new Resident(new Account(account, user), profile);
    }

    /// <summary>Somebody whom nobody knows yet, and who looks like one of those who live here.</summary>
    private Resident MakeVisitor()
    {
        var like = ResidentProfile.All[Server.Random.Next(ResidentProfile.All.Length)];
        return Make(like, $"{Sessions.Visitor}{Server.Random.Next(1000, 10_000)}", ++lastVisitor, $"visitor {lastVisitor}");
    }
}
