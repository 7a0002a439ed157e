using DefProto;
using Tables;

namespace Server;

/// <summary>Creates the residents, and moves them between scenes.</summary>
public sealed partial class Residents : Feature
{
    internal const long FirstUid = 800_001;
    private const long FirstVisitor = 995_000;
    private const string Park = "park";

    /// <summary>
    /// How many residents with a profile of their own stroll around the park. The others wait at rides, or live in the woods.
    /// </summary>
    private const int StrollingResidentCount = 12;

    /// <summary>Minimum number of residents in a park before some of them are sent to rides.</summary>
    private const int ManyResidents = 8;

    private static readonly TimeSpan CheckInterval = TimeSpan.FromSeconds(5);

    /// <summary>All residents. Those with a profile of their own come first, in the order of <see cref="ResidentProfile.All"/>.</summary>
    private readonly List<Resident> all;

    /// <summary>Residents who are about to greet a player.</summary>
    private readonly HashSet<Resident> greeters = [];

    /// <summary>Uids of residents, each with the uid of a player whom the resident has already greeted.</summary>
    private readonly HashSet<(long Host, long Guest)> greetings = [];
    private long lastVisitor = FirstVisitor;

    public Residents(ParkServer server) : base(server)
    {
        new ResidentUidMigration(server.Accounts).MigrateOnce();
        stageRemarks = new ShuffledPhrases(
            server.Random, ["下一首唱什么好呢？", "台上的灯真亮！", "想唱歌就站到台上去～", "好听！再来一首！", "我也会唱这首，就是不敢上去…", "刚才那个转圈好帅！", "大家一起拍手！", "前排的朋友，蹲低一点点～"]);
        remarks = ResidentProfile.All.ToDictionary(
            profile => profile.Name, profile => new ShuffledPhrases(server.Random, [.. profile.Thoughts, .. profile.SpokenThoughts]));
        all = [.. ResidentProfile.All.Select(
            (profile, index) => CreateResident(profile, profile.Name, FirstUid + index, ResidentFriends.AccountPrefix + profile.Name))];
        while (all.Count < server.Options.Residents - StrollingResidentCount + ResidentProfile.All.Length) all.Add(CreateVisitor());
        foreach (var resident in all.Take(StrollingResidentCount).Concat(all.Skip(ResidentProfile.All.Length))
            .Take(server.Options.Residents))
            resident.HomeSceneType = Park;
        server.Clock.RunEvery(StepTime, () => all, WalkOrDecideWhatToDo);
        server.Clock.RunEvery(CheckInterval, SendResidentsHome);
    }

    /// <summary>Whether there are enough residents to keep some of them busy on rides.</summary>
    internal bool HasManyResidents => Server.Options.Residents >= ManyResidents;

    /// <summary>All residents, wherever they are.</summary>
    public IReadOnlyList<Resident> All => all;

    /// <summary>Returns the resident with this uid, or null.</summary>
    public Resident? Find(long uid) => all.Find(resident => resident.Uid == uid);

    /// <summary>Returns the resident with this account name, or null. Private messages are addressed to account names.</summary>
    internal Resident? Find(string account) => all.Find(resident => resident.Account.Name == account);

    /// <summary>Makes a type of scene the home of some residents.</summary>
    /// <param name="pickNextPlace">Chooses where the residents appear, and where they walk next.</param>
    internal void SetHome(string sceneType, Func<Vector3> pickNextPlace, params IEnumerable<string> residentNames)
    {
        foreach (var resident in all)
            if (residentNames.Contains(resident.Name)) (resident.HomeSceneType, resident.PickNextPlace) = (sceneType, pickNextPlace);
    }

    /// <summary>
    /// Lets some residents wait at a ride for two, so that players who come alone can use it. In parks with few residents, this does
    /// nothing.
    /// </summary>
    internal void LetResidentsWaitAtRide(Func<Vector3> pickPlace, params IEnumerable<string> residentNames)
    {
        if (HasManyResidents) SetHome(Park, pickPlace, residentNames);
    }

    /// <summary>Lets a new resident with a numbered name move to a type of scene.</summary>
    /// <param name="pickNextPlace">Chooses where the resident appears, and where they walk next.</param>
    internal Resident AddVisitor(string sceneType, Func<Vector3> pickNextPlace)
    {
        var visitor = CreateVisitor();
        (visitor.HomeSceneType, visitor.PickNextPlace) = (sceneType, pickNextPlace);
        all.Add(visitor);
        SendHome(visitor);
        return visitor;
    }

    internal void Teleport(Resident resident, Scene scene, Vector3 place, float? yaw = null)
    {
        resident.Goal = null;
        SetPosition(resident, FindStandingPlace(scene, place, resident), yaw ?? Server.Random.Next(360));
        if (resident.Scene == scene) scene.MarkMoved(resident);
    }

    public override void OnOpened(Scene scene)
    {
        var isHidden = CreateHiddenFilter();
        foreach (var resident in all.Where(resident => resident.HomeSceneType == scene.Type && FindHomeScene(resident) == scene))
            if ((resident.Scene is null ? !resident.IsOccupied : IsIdle(resident)) && !MustHide(resident, isHidden)) SendHome(resident);
    }

    public override void OnClosed(Scene scene)
    {
        foreach (var resident in scene.Players.OfType<Resident>().ToArray()) Server.Get<Scenes>().Leave(resident);
    }

    /// <summary>Removes residents from their scene if a player has the same name, or if the owner has banned them.</summary>
    internal void RemoveHiddenResidents() => RemoveHiddenResidents(CreateHiddenFilter());

    private void RemoveHiddenResidents(Predicate<Resident> isHidden)
    {
        foreach (var resident in all.Where(resident => resident is { Scene: not null, IsOccupied: false } && MustHide(resident, isHidden)))
            Server.Get<Scenes>().Leave(resident);
    }

    public override void OnLogout(Player player) => greetings.RemoveWhere(welcome => welcome.Guest == player.Uid);

    /// <summary>Lets a nearby resident greet a player who enters a scene. Each resident greets a player only once per login.</summary>
    public override void OnJoined(Scene scene, Player player)
    {
        if (player is Resident) return;
        RemoveHiddenResidents();
        if (scene.Players.OfType<Resident>().Where(greeter => !greeter.IsOccupied && !greeters.Contains(greeter))
                .MinBy(greeter => Vector3.Distance(greeter.Position, player.Position)) is not { } greeter
            || !greetings.Add((greeter.Uid, player.Uid)))
            return;
        greeters.Add(greeter);
        GreetPlayerAfterMoment(scene, greeter, player);
    }

    private void GreetPlayerAfterMoment(Scene scene, Resident resident, Player player) =>
        Server.Clock.RunAfter(TimeSpan.FromSeconds(4 + Server.Random.Next(4)), () =>
        {
            var isHere = player.Scene == scene && resident.Scene == scene;
            // Wait until new players have chosen their name, because the greeting contains it.
            if (isHere && Server.Get<Sessions>().IsChoosingAvatar(player))
            {
                GreetPlayerAfterMoment(scene, resident, player);
                return;
            }
            greeters.Remove(resident);
            if (!isHere) return;
            FacePoint(resident, player.Position);
            ShowRandomEmoji(resident);
            Server.Get<Chat>().Say(
                resident, string.Format(resident.Profile.Hello, player.Name), CSSceneChat.Types.Type.Scene, canInterrupt: false, player);
        });

    /// <summary>Sends a resident back to the scene where they live. If it's closed, they only leave their current scene.</summary>
    internal void SendHome(Resident resident)
    {
        if (FindHomeScene(resident) is { } home) MoveToScene(resident, home, resident.PickNextPlace?.Invoke());
        else Server.Get<Scenes>().Leave(resident);
    }

    /// <summary>Moves a resident to another scene. If no place is given, they appear at a random one.</summary>
    internal void MoveToScene(Resident resident, Scene scene, Vector3? place = null)
    {
        Server.Get<Scenes>().Leave(resident);
        Teleport(resident, scene, place ?? PickStartPosition(scene));
        Server.Get<Scenes>().Enter(scene, resident);
    }

    private void SendResidentsHome()
    {
        var isHidden = CreateHiddenFilter();
        RemoveHiddenResidents(isHidden);
        // After accompanying a player, residents go home when the conversation is over.
        foreach (var companion in all)
        {
            if (companion.Promise is not { } promise || promise.Until > Server.Clock.Now) continue;
            // Benches and rides like the carousel have no end.
            if (companion is { Scene: { } scene, Occupation: Ride ride } && (ride is Benches || ride.SingleBoardingId is not null))
                ride.RequestExit(scene, companion, ride.SingleBoardingId ?? 0);
            if (companion.IsOccupied) continue;
            if (Server.Get<VoiceChannels>().GetOtherHumanMembers(companion).Count > 0) continue;
            companion.Promise = null;
            if (companion.Scene is not null && companion.Scene != FindHomeScene(companion)) SendHome(companion);
        }
        foreach (var resident in all.Where(resident => resident is { Scene: null, IsOccupied: false } && !MustHide(resident, isHidden))
            .ToArray())
            SendHome(resident);
    }

    /// <summary>
    /// Returns a function that checks whether a resident must be hidden. Residents are hidden if a player has the same name, or if the
    /// owner has banned them.
    /// </summary>
    internal Predicate<Resident> CreateHiddenFilter()
    {
        var keptOut = Server.Get<Admission>().GetBannedUids();
        // Visitors have numbers as names. They aren't hidden, because nobody would confuse them with a player.
        return resident => (resident.Uid <= FirstVisitor && Server.Get<PlayerNames>().IsUsedHere(resident.Name))
            || keptOut.Contains(resident.Uid);
    }

    /// <summary>Returns whether a resident must stay hidden now. Residents who have a partner are never hidden.</summary>
    private bool MustHide(Resident resident, Predicate<Resident> isHidden) =>
        isHidden(resident) && Server.Get<Couples>().FindPartner(resident.Uid) is null;

    /// <summary>
    /// Returns the scene where a resident lives, or null if it's closed. If several are open, residents choose the one where their partner
    /// is.
    /// </summary>
    private Scene? FindHomeScene(Resident resident)
    {
        var homes = Server.Get<Scenes>().All.Where(scene => scene.IsPublic && scene.Type == resident.HomeSceneType).ToList();
        if (homes.Count < 2) return homes.FirstOrDefault();
        var partner = Server.Get<Couples>().FindPartner(resident.Uid)?.Uid ?? 0;
        return homes.Find(home => home.Find(partner) is not null) ?? homes.MaxBy(home => home.Uid);
    }

    private Resident CreateResident(ResidentProfile profile, string name, long uid, string account)
    {
        var user = new User { Uid = uid, NickName = name, Sex = profile.Sex };
        var avatar = Server.Tables.Get<TableAvatar>()?.Find(profile.Look)?.ID ?? 0;
        user.Roles.Add(new Role { Uid = uid, NickName = name, Avatar = avatar });
        return new Resident(new Account(account, user), profile);
    }

    /// <summary>Creates a resident with a numbered name, who looks and talks like one of the others.</summary>
    private Resident CreateVisitor()
    {
        var model = ResidentProfile.All[Server.Random.Next(ResidentProfile.All.Length)];
        return CreateResident(model, $"{Sessions.DefaultName}{Server.Random.Next(1000, 10_000)}", ++lastVisitor, $"visitor {lastVisitor}");
    }
}
