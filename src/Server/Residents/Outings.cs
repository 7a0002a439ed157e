/*
 * Invites players in the park who have no other human player near them onto a wheel or train ride.
 * A timer runs Begin, which sends a resident to a place beside each player whose time in next has
 * come. Ask then checks the situation again, starts the ride with the player as invitee and speaks
 * the invitation. The times in next link these steps: joining a scene creates one, company
 * postpones it, a started ride renews it and logging out removes it.
 */
using DefProto;
using Engine;

namespace Server;

/// <summary>Now and then a resident walks up to a player, asks them along on a ride, and means it.</summary>
public sealed class Outings : Feature
{
    private const int Wheel = 2001;
    private const int Station = 0;
    private const float Reach = 25;
    private const float Earshot = 6;
    private const float ArmLength = 1.5f;

    /// <summary>Players who are so near each other have company already.</summary>
    private const float CompanyRange = 20;

    /// <summary>Whoever has just come looks round first.</summary>
    private static readonly TimeSpan FirstPause = TimeSpan.FromMinutes(3);

    private static readonly TimeSpan Pause = TimeSpan.FromMinutes(12);

    /// <summary>Friends who have just gone ahead into a game may call the player after them.</summary>
    private static readonly TimeSpan PartingPause = TimeSpan.FromMinutes(1);

    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(25);

    /// <summary>
    /// Kinds alternate, also from the last entry back to the first, so successive invitations
    /// differ in ride as well as words.
    /// </summary>
    private static readonly (FacilityType Kind, int Id, string Words)[] Trips =
    [
        (FacilityType.TferrisWheel, Wheel, "{0}，一起去坐摩天轮吗？"),
        (FacilityType.TtrainStation, Station, "{0}，一起坐小火车吗？"),
        (FacilityType.TferrisWheel, Wheel, "{0}，去摩天轮上看湖吗？"),
        (FacilityType.TtrainStation, Station, "{0}，小火车缺一个人，来吗？"),
    ];

    /// <summary>
    /// The earliest time of the next invitation, by the player's uid. Begin skips players without
    /// an entry.
    /// </summary>
    private readonly Dictionary<long, DateTimeOffset> next = [];
    /// <summary>
    /// Index into Trips, shared by all players and null until the first invitation picks a random
    /// start.
    /// </summary>
    private int? trip;

    public Outings(ParkServer server) : base(server) => server.Clock.Every(TimeSpan.FromSeconds(15), Begin);

    public override void OnJoined(Scene scene, Player player)
    {
        // TryAdd keeps an existing time, so changing scenes neither restarts nor shortens a pause.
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
                // This only postpones: a time 20 seconds away becomes a minute, while one 10
                // minutes away stays.
                if (due < now + PartingPause) next[player.Uid] = now + PartingPause;
                continue;
            }
            if (now < due || Server.Get<Facilities>().FindRide(scene, player) is not null) continue;
            // At their side: before them they would stand in the picture, or between them and the camera.
            if (Standing.FindBeside(scene.Map.Ground, player.Stander, ArmLength, player.Position, scene.FindStanders(player)) is { } place)
                Server.Get<Residents>().Send(scene, place, Reach, resident => Ask(scene, resident, player));
        }
    }

    private static bool HasCompany(Scene scene, Player player) => scene.Players.Any(
        other => other != player && other is not Resident && Vector3.Distance(other.Position, player.Position) < CompanyRange);

    private void Ask(Scene scene, Resident resident, Player guest)
    {
        // The player may have left, met somebody or received another question since Begin chose
        // them. Returning here leaves their time unchanged, so a later run can try again.
        if (guest.Scene != scene
            || Vector3.Distance(guest.Position, resident.Position) > Earshot
            || HasCompany(scene, guest)
            || Server.Get<Questions>().Has<Question>(asked => asked.To == guest)
            || Server.Get<Company>().BlockedWith(guest).Contains(resident.Uid))
            return;
        var chosen = trip ??= Server.Random.Next(Trips.Length);
        var (kind, id, words) = Trips[chosen];
        IAnswer answer = Server.Get<Facilities>().Start(
            resident, scene, new CSFacilityStart { Type = kind, Id = id, InviteUid = guest.Uid });
        // After a refusal, trip and next stay as they are, so the same trip is offered at the next
        // attempt.
        if (answer.Refusal is not null) return;
        trip = (chosen + 1) % Trips.Length;
        next[guest.Uid] = Server.Clock.Now + Pause;
        Residents.Face(resident, guest.Position);
        Server.Get<Residents>().Keep(resident, Patience);
        Server.Get<Chat>().Say(resident, string.Format(words, guest.Account.User.NickName), CSSceneChat.Types.Type.Scene);
        Server.Clock.After(Patience, () => Server.Get<Facilities>().Cancel(resident, scene, new CSFacilityCancel { Type = kind }));
    }
}
