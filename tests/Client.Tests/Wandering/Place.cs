/*
 * Builds the catalogue of things two players can do together, from rides and mini-games to duels,
 * pet scenes and lobbies. Each entry pairs a Begin step, which brings Anna and Ben into the
 * activity through client calls and park helpers, with a Wait step that times how long one player
 * takes to leave or to reach the next turn, game or contest. Begin has to run before Wait on the
 * same Meeting, since Wait measures from the state that Begin leaves behind. The entries hold no
 * park of their own: their delegates work on the park of the Meeting they receive.
 */
using Client.Tests.Social;
using Server;

namespace Client.Tests.Wandering;

/// <summary>Something that two players do together, such as a ride.</summary>
/// <param name="Begin">Starts the activity with both players.</param>
/// <param name="Wait">Lets one player leave or play, and returns how many seconds it takes, up to the given limit.</param>
internal sealed record Place(string Name, Action<Meeting> Begin, Func<Meeting, double, double> Wait, int Residents = 2)
{
    private const int Coins = 50_000;
    /// <summary>
    /// Exclusive upper bound of the search in StartRide, which tries the ids 0 to 19,999.
    /// </summary>
    private const int MaxRideId = 20_000;

    private static readonly Vector3 Sea = new(165, -14.6f, -72);

    /// <summary>
    /// Filled once, when the type is initialised. The sequences are read to their end one after
    /// another, so the temporary park in FindRides is disposed before FindGames begins.
    /// </summary>
    public static IReadOnlyList<Place> All { get; } = [.. FindRides(), .. FindGames(), .. FindOtherActivities(), .. FindLobbies()];

    private static IEnumerable<Place> FindRides()
    {
        // Needed only to list the rides. The delegates run after this park is gone, so they take
        // just the Kind from it, and StartRide looks the ride up again in the meeting's park.
        using var park = new TestPark();
        foreach (var ride in park.Server.Get<Facilities>().All)
            yield return new Place($"{ride.Kind}", meeting => StartRide(meeting, ride.Kind), MeasureExit);
    }

    private static IEnumerable<Place> FindGames()
    {
        foreach (var game in SubGames.All.Append(SubGameType.Parkour))
        {
            void Play(Meeting meeting) => meeting.Park.Play(game, meeting.Anna, meeting.Ben);
            yield return new Place($"{game}", Play, MeasureExit);
            // Adds a second entry for games whose own class overrides AwaitsPlayer, as the
            // property is then declared outside SubGameBase. If CreateGame returns null, the whole
            // chain yields null, which also differs from SubGameBase; Parkour is therefore
            // excluded by name.
            if (SubGames.CreateGame(game)?.GetType().GetProperty(nameof(SubGameBase.AwaitsPlayer))!.DeclaringType != typeof(SubGameBase)
                && game != SubGameType.Parkour)
                yield return new Place($"the turn in {game}", Play, (meeting, most) => meeting.MeasureSecondsToNextTurn(most));
        }
    }

    private static IEnumerable<Place> FindOtherActivities() =>
    [
        new("a duel", meeting =>
        {
            meeting.Anna.Do(() => DuelDataManager.Instance.InvitePlayerDuel(meeting.Ben.Uid));
            // Agree is called on Ben's front window through a cast, which works only once the
            // invitation is showing.
            meeting.Park.RunUntil(() => meeting.Ben.Window is DuelInviteeController);
            meeting.Ben.Do(() => ((DuelInviteeController)meeting.Ben.Window!).Agree());
            meeting.Park.RunUntil(() => meeting.Anna.World.FindFirst<UIDuelPanel>() is not null);
        }, MeasureExit),
        new("a talk", meeting => Partners.WaitUntilTalking(meeting.Park, meeting.Anna, meeting.Ben), MeasureExit),
        new("a walk behind somebody", meeting => meeting.Anna.Do(() => GameManager.Instance.FollowPlayer(meeting.Ben.Uid)), MeasureExit),
        new("a walk before somebody", meeting => meeting.Ben.Do(() => GameManager.Instance.FollowPlayer(meeting.Anna.Uid)), MeasureExit),
        new("the choice of a dog", meeting =>
        {
            Partners.MakeCouple(meeting.Park, meeting.Anna, meeting.Ben);
            TravelTo(meeting, SceneType.PetHomeScene);
        }, MeasureExit),
        new("the dog's home", meeting =>
        {
            Partners.MakeCoupleWithDog(meeting.Park, meeting.Anna, meeting.Ben);
            TravelTo(meeting, SceneType.PetHomeScene);
        }, MeasureExit),
        new("the puzzle's hall", meeting =>
        {
            StartRide(meeting, FacilityType.Tpuzzle);
            meeting.Anna.AnswerQuestion("从头开始");
            // The scene type can change before the player's own character exists, so both are
            // awaited for both players.
            meeting.Park.RunUntil(() => meeting.Both.All(
                player => player.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.EliminateScene && player.Self is not null));
        }, MeasureExit),
        new("the stage", meeting =>
        {
            TravelTo(meeting, SceneType.MainScene);
            meeting.Park.MakeContestHost(meeting.Ben);
            meeting.Ben.Do(() => GameService.Instance.ControlStage(shouldOpen: true));
            meeting.Park.RunUntil(() => meeting.Both.All(
                player => player.Self is not null && player.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.StageScene));
            // Entering the stage comes last, after both clients have arrived in the stage scene
            // that Ben's opening brings them to.
            foreach (var player in meeting.Both) player.Do(() => GameService.Instance.EnterStage(null));
        }, MeasureExit),
        new("a contest", meeting => TravelTo(meeting, SceneType.MainScene), (meeting, most) => meeting.MeasureSecondsToContest(most),
            Residents: 9),
    ];

    /// <summary>A few lobbies are enough, because most of them follow the same rules.</summary>
    private static IEnumerable<Place> FindLobbies()
    {
        foreach (var game in (SubGameType[])[SubGameType.Gobang, SubGameType.BombCat, SubGameType.Qualifying])
        {
            // The second player must enter the lobby first to become its master.
            void Enter(Meeting meeting)
            {
                // The couple is made before either player enters, so both already belong together
                // when the lobby of Qualifying receives them.
                if (game == SubGameType.Qualifying) Partners.MakeCouple(meeting.Park, meeting.Anna, meeting.Ben);
                foreach (var player in meeting.Both.Reverse())
                {
                    player.Do(() => SubGameNavigation.GoToLobby(game));
                    meeting.Park.WaitForLobby(player);
                    // Holds back the next player until this one is in a team, which keeps the
                    // order of arrival certain.
                    meeting.Park.RunUntil(() => player.Do(() => FormTeamDataManager.Instance.SelfIsInTeam));
                }
            }
            yield return new Place($"the lobby of {game}", Enter, MeasureExit);
            // Shares Enter with the entry above; only the measurement differs, here the time until
            // a game instead of the time to leave.
            yield return new Place($"a game of {game}", Enter, (meeting, most) => meeting.MeasureSecondsToGame(most));
        }
    }

    private static double MeasureExit(Meeting meeting, double timeout) => meeting.MeasureSecondsToLeave(timeout);

    private static void TravelTo(Meeting meeting, SceneType scene)
    {
        foreach (var player in meeting.Both)
        {
            player.Do(() => GameManager.Instance.SwitchScene(scene, 0, null));
            meeting.Park.Run(0.5);
        }
        meeting.Park.RunUntil(() => meeting.Both.All(
            player => player.Self is not null && player.Do(() => SceneMan.Instance.GetCurrentSceneType()) == scene));
    }

    /// <summary>Puts both players on a ride, either through an invitation or one after the other.</summary>
    private static void StartRide(Meeting meeting, FacilityType rideType)
    {
        var (park, anna, ben) = (meeting.Park, meeting.Anna, meeting.Ben);
        foreach (var player in meeting.Both) Partners.GiveCoins(park, player, Coins);
        if (rideType == FacilityType.TwishTree) Partners.MakeCouple(park, anna, ben);
        var ride = park.Server.Get<Facilities>().All.First(ride => ride.Kind == rideType);
        var scene = park.Server.Find(anna.Uid)!.Scene!;
        // Takes the lowest id that exists in Anna's scene: if 0 to 4 are unknown and 5 exists, the
        // result is 5. First throws if no id in the range fits, which ends Begin with an
        // exception.
        var id = Enumerable.Range(0, MaxRideId).First(id => ride.Exists(scene, id));
        // Tries the invitation first: Anna starts the ride naming Ben, and half a second later he
        // accepts. The two calls below it then serve only players whom the server doesn't yet
        // count as riders.
        anna.Do(() => GameService.Instance.OnSendCSFacilityStart(rideType, id, default, ben.Uid, 0));
        park.Run(0.5);
        ben.Do(() => GameService.Instance.OnSendCSFacilityReply(rideType, id, anna.Uid, true));
        GetOnIfNeeded(() => GameService.Instance.OnSendCSFacilityReady(rideType, id));
        GetOnIfNeeded(() => GameService.Instance.OnSendCSChairFacilityStart(rideType, id, chairCount: 2));
        // Must follow the boarding steps, because such a ride is started by somebody already in a
        // seat.
        if (ride.StartsFromSeats) ben.Do(() => GameService.Instance.OnSendCSFacilityStart(rideType, id, ModelType.MtpopUpBucket2, 0, 0));
        park.Run(0.5);
        // Move the players' boat away from the pier, where they could simply get out.
        foreach (var player in meeting.Both) player.Do(() => player.Self!.OwnerBoat?.Transform.Position = Sea);

        void GetOnIfNeeded(Action getOn)
        {
            park.Run(0.5);
            foreach (var player in meeting.Both)
            {
                // Asked anew for each player just before acting, so that somebody whom an earlier
                // step has put on the ride doesn't send a second request.
                if (ride.IsUsedBy(scene, park.Server.Find(player.Uid)!)) continue;
                player.Do(getOn);
                park.Run(0.5);
            }
        }
    }
}
