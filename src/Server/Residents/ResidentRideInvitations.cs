using DefProto;
using Engine;

namespace Server;

/// <summary>Now and then a resident walks up to a player, asks them along on a ride, and means it.</summary>
public sealed class ResidentRideInvitations : Feature
{
    private const int Wheel = 2001;
    private const int Station = 0;
    private const float Reach = 25;
    private const float Earshot = 6;
    private const float ArmLength = 1.5f;

    /// <summary>So long a player can count on who has said yes.</summary>
    private static readonly TimeSpan Together = TimeSpan.FromMinutes(3);

    /// <summary>Nobody runs after somebody for longer.</summary>
    private static readonly TimeSpan LongestWay = TimeSpan.FromMinutes(1.5);

    /// <summary>Players who are so near each other have company already.</summary>
    private const float CompanyRange = 20;

    /// <summary>Whoever has just come looks round first.</summary>
    private static readonly TimeSpan FirstPause = TimeSpan.FromMinutes(3);

    private static readonly TimeSpan Pause = TimeSpan.FromMinutes(12);

    /// <summary>Friends who have just gone ahead into a game may call the player after them.</summary>
    private static readonly TimeSpan PartingPause = TimeSpan.FromMinutes(1);

    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(25);
    private static readonly TimeSpan AnswerTime = TimeSpan.FromSeconds(4.5);

    private static readonly (FacilityType Kind, int Id, string Words)[] Trips =
    [
        (FacilityType.TferrisWheel, Wheel, "{0}，一起去坐摩天轮吗？"),
        (FacilityType.TtrainStation, Station, "{0}，一起坐小火车吗？"),
        (FacilityType.TferrisWheel, Wheel, "{0}，去摩天轮上看湖吗？"),
        (FacilityType.TtrainStation, Station, "{0}，小火车缺一个人，来吗？"),
    ];

    private readonly Dictionary<long, DateTimeOffset> next = [];
    private int? trip;

    public ResidentRideInvitations(ParkServer server) : base(server) => server.Clock.Every(TimeSpan.FromSeconds(15), Begin);

    public override void OnJoined(Scene scene, Player player)
    {
        if (player is not Resident) next.TryAdd(player.Uid, Server.Clock.Now + FirstPause);
    }

    public override void OnLogout(Player player) => next.Remove(player.Uid);

    private void Begin()
    {
        var now = Server.Clock.Now;
        foreach (var player in Server.Players)
        {
            if (player.Scene is not { Type: "park" } scene || !next.TryGetValue(player.Uid, out var due)) continue;
            if (HasCompany(scene, player))
            {
                if (due < now + PartingPause) next[player.Uid] = now + PartingPause;
                continue;
            }
            if (now < due || Server.Get<Facilities>().FindRide(scene, player) is not null) continue;
            // At their side: before them they would stand in the picture, or between them and the camera.
            if (StandingPlaces.FindBeside(
                scene.Map.Ground, player.Stander, ArmLength, player.Position, scene.FindStanders(player)) is { } place)
                Server.Get<Residents>().SendNearest(scene, place, Reach, resident => Ask(scene, resident, player));
        }
    }

    /// <summary>
    /// Somebody is asked along by a player. They say whether they come, and then they do: to the player's side, where they ask them along
    /// in turn on what one gets on together, or into the lobby that the player goes to.
    /// </summary>
    internal string AnswerRequest(Player player, Resident resident, Advice.Topic? what = null)
    {
        var residents = Server.Get<Residents>();
        if (player.Scene is not { IsPublic: true } scene) return "先把这一局玩完，再叫我一声，我就来！";
        if (Server.Get<PlayerInteractions>().SharingActivityWith(resident).Contains(player))
        {
            GoOn(resident, Expect(resident, player), what);
            return Server.Get<Benches>().Holds(scene, resident)
                ? "好呀，走！"
                : $"好呀！我{Server.Get<Whereabouts>().Excuse(resident, player)}呢，玩完就去！";
        }
        if (!residents.IsAvailable(resident, player)) return $"现在不行，我{Server.Get<Whereabouts>().Excuse(resident, player)}，等一会儿好吗？";
        residents.LeaveRide(resident);
        var isHere = SetOut(resident, player, what);
        return what is { IsGame: true } ? "好呀！你先进去，我来坐你旁边的位子！"
            : !isHere ? "好呀，我这就来找你！"
            : what is null ? "好嘞，来啦！"
            : "好呀，走！";
    }

    /// <returns>Whether they are beside the player already.</returns>
    private bool SetOut(Resident resident, Player player, Advice.Topic? what)
    {
        var promise = Expect(resident, player);
        var isHere = resident.Scene == player.Scene && Vector3.Distance(resident.Position, player.Position) < Earshot;
        // They say yes before they are there and ask what to get on. In a lobby they take the seat beside the player.
        if (what is not { IsGame: true })
            Server.Clock.After(AnswerTime, () => Come(resident, promise, what, (isHere ? "" : "我来啦！") + what?.Along));
        return isHere;
    }

    private (Player Player, DateTimeOffset Until) Expect(Resident resident, Player player)
    {
        var promise = (player, Server.Clock.Now + Together);
        resident.Promise = promise;
        return promise;
    }

    /// <summary>Comes along once that is over which the two do now, or says who else keeps them by then.</summary>
    private void GoOn(Resident resident, (Player Player, DateTimeOffset Until) promise, Advice.Topic? what) =>
        Server.Clock.After(TimeSpan.FromSeconds(1), () =>
        {
            if (resident.Promise != promise || resident.PromisedPlayer is not { } player) return;
            var residents = Server.Get<Residents>();
            residents.LeaveRide(resident);
            var mates = Server.Get<PlayerInteractions>().SharingActivityWith(resident);
            var rideForOne = resident.Occupation is Ride { SingleBoardingId: not null } ride ? ride : null;
            if (!mates.Contains(player)) rideForOne?.Exit(resident.Scene!, resident, rideForOne.SingleBoardingId!.Value);
            if (resident.IsOccupied && (rideForOne is not null || mates.All(mate => mate is Resident || mate == player)))
                GoOn(resident, promise, what);
            else if (residents.TryMakeAvailable(player, resident)) SetOut(resident, player, what);
        });

    /// <summary>Sits or rides beside the player for a while, or until they get up.</summary>
    private void SitDown(Scene scene, Resident resident, (Player Player, DateTimeOffset Until) promise, CSFacilityStart seat)
    {
        Server.Get<Facilities>().Start(resident, scene, seat);
        GoOn(resident, promise, null);
        Server.Clock.After(Together, () =>
        {
            if (resident.Promise != promise) return;
            resident.Promise = null;
            Server.Get<Facilities>().GetOff(resident);
        });
    }

    /// <summary>The player would rather not, after all.</summary>
    internal static string Release(Resident resident)
    {
        resident.Promise = null;
        return "好呀，那下次再一起玩！";
    }

    /// <summary>
    /// Goes to the player, and on at their side wherever they walk, as long as it was promised, or until they call once more.
    /// </summary>
    /// <param name="hello">What they say when they are there, unless they ask them along themselves.</param>
    private void Come(
        Resident resident, (Player Player, DateTimeOffset Until) promise, Advice.Topic? what, string hello, bool hasMet = false)
    {
        var player = promise.Player;
        if (resident.Promise != promise
            || resident.PromisedPlayer != player
            || Server.Clock.Now > (hasMet ? promise.Until : promise.Until - Together + LongestWay)
            || player.Scene is not { IsPublic: true } scene
            || !Server.Get<Residents>().IsAvailable(resident, player)) return;
        var residents = Server.Get<Residents>();
        if (resident.Scene != scene) residents.MoveToScene(resident, scene);
        var reach = hasMet && player.Transform.Speed == 0 ? ArmLength * 2 : Earshot;
        // Beside who rides there is no ground to stand on.
        if (hasMet && Server.Get<Facilities>().FindRide(scene, player)?.FindFreePlace(scene) is { } free)
        {
            SitDown(scene, resident, promise, free);
            return;
        }
        if (Vector3.Distance(resident.Position, player.Position) < reach)
        {
            if (!hasMet) Arrive(scene, resident, player, what, hello);
            if (Server.Get<Benches>().FindPlaceBeside(scene, player) is { } seat)
            {
                SitDown(scene, resident, promise, seat);
                return;
            }
            residents.Pause(resident, Patience);
            hasMet = true;
        }
        // Who talks with them walks along by themselves.
        else if (!Server.Get<VoiceChannels>().ShareChannel(resident, player)
            && StandingPlaces.FindBeside(
                scene.Map.Ground, player.Stander, ArmLength, resident.Position, scene.FindStanders(resident)) is { } place)
            residents.WalkTo(resident, place, Residents.Run);
        Server.Clock.After(TimeSpan.FromSeconds(1), () => Come(resident, promise, what, hello, hasMet));
    }

    private void Arrive(Scene scene, Resident resident, Player player, Advice.Topic? what, string hello)
    {
        Residents.Face(resident, player.Position);
        Server.Get<VoiceChannels>().Join(resident, player);
        var trip = Array.Find(Trips, trip => trip.Kind == what?.Ride);
        if (trip.Words is not null && TakeAlong(scene, resident, player, trip)) return;
        if (hello.Length > 0) Server.Get<Chat>().Say(resident, $"{player.Name}，{hello}", CSSceneChat.Types.Type.Scene);
    }

    private static bool HasCompany(Scene scene, Player player) => scene.Players.Any(
        other => other != player && other is not Resident && Vector3.Distance(other.Position, player.Position) < CompanyRange);

    private void Ask(Scene scene, Resident resident, Player guest)
    {
        if (guest.Scene != scene
            || Vector3.Distance(guest.Position, resident.Position) > Earshot
            || HasCompany(scene, guest)
            || Server.Get<Invitations>().Has<Invitation>(asked => asked.To == guest))
            return;
        var chosen = trip ??= Server.Random.Next(Trips.Length);
        if (TakeAlong(scene, resident, guest, Trips[chosen])) trip = (chosen + 1) % Trips.Length;
    }

    private bool TakeAlong(Scene scene, Resident resident, Player guest, (FacilityType Kind, int Id, string Words) trip)
    {
        var (kind, id, words) = trip;
        IAnswer answer = Server.Get<Facilities>().Start(
            resident, scene, new CSFacilityStart { Type = kind, Id = id, InviteUid = guest.Uid });
        if (answer.Refusal is not null) return false;
        next[guest.Uid] = Server.Clock.Now + Pause;
        Residents.Face(resident, guest.Position);
        Server.Get<Residents>().Pause(resident, Patience);
        Server.Get<Chat>().Say(resident, string.Format(words, guest.Name), CSSceneChat.Types.Type.Scene);
        // Who was called waits as long as a friend would.
        if (resident.PromisedPlayer != guest)
            Server.Clock.After(Patience, () => Server.Get<Facilities>().Cancel(resident, scene, new CSFacilityCancel { Type = kind }));
        return true;
    }
}
