/*
 * Plays a seeded series of activities with two players and twelve residents, and reports the first
 * problem as text. FindProblem creates the evening and runs PlayUntilProblem, which alternates
 * between shared absences in mini-games and single activities with a resident, followed by random
 * acts. The position watcher checks along after frames, and its fault is read after each activity.
 * At the end everyone returns to the park, and the watcher looks for residents who are missing.
 */
using DefProto;
using Server;
using GameType = DefProto.Game.Types.Type;

namespace Client.Tests.Wandering;

/// <summary>Simulates two players who spend an evening with the residents. Afterwards, every resident must be available again.</summary>
internal sealed class Evening
{
    private const int ResidentCount = 12;
    private const int ActivityCount = 14;
    private const double FrameRate = 20;
    private const double AbsenceSeconds = 75;
    private const int CeremonyCoins = 5000;

    private readonly Random random;
    private readonly TestPark park;
    private readonly List<RandomPlayer> players;
    private readonly PositionWatcher positionWatcher;

    private Evening(int seed)
    {
        // The same seed drives the park and this generator, which both players share. An
        // additional call to it changes all later choices of the evening.
        random = new Random(seed);
        park = new TestPark(ResidentCount, seed, FrameRate);
        players = [.. new[] { "anna", "ben" }.Select(name => new RandomPlayer(park, name, random))];
        positionWatcher = new PositionWatcher(park);
        // The watcher runs with the park's frames but only stores its fault, so PlayUntilProblem
        // has to ask for it.
        park.FrameFinished += positionWatcher.CheckPositionsIfDue;
    }

    /// <summary>
    /// Simulates an evening. Returns what went wrong and what the players did before that, or null if everything is fine.
    /// </summary>
    public static string? FindProblem(int seed)
    {
        var evening = new Evening(seed);
        string? fault;
        try
        {
            fault = evening.PlayUntilProblem();
            // Disposing belongs inside the try block, because it throws if a client has logged an
            // error. That exception then becomes the reported fault.
            evening.park.Dispose();
        }
        catch (Exception failure)
        {
            fault = failure.ToString();
        }
        // The seed comes first, so that the same evening can be played again.
        return fault is null
            ? null : $"Evening {seed}: {fault}\n{string.Join("\n", evening.players.Select(player => player.RecentActions))}";
    }

    private string? PlayUntilProblem()
    {
        for (var deed = 0; deed < ActivityCount; deed++)
        {
            // Deeds 3, 7 and 11 send both players away, and the other eleven are activities of one
            // random player.
            if (deed % 4 == 3) SendPlayersToMiniGames();
            else StartRandomActivity(players[random.Next(players.Count)]);
            // Six random acts of one second each also give the activity time to go on.
            for (var i = 0; i < 6; i++)
            {
                players[random.Next(players.Count)].ActRandomly();
                park.Run(1);
            }
            // Both players must get out of their activity before the next deed begins. A text
            // instead of null ends the evening.
            foreach (var player in players)
                if (player.LeaveActivityOrGetProblem() is { } reason) return reason;
            if (positionWatcher.Fault is { } wrong) return wrong;
        }
        // Take both players back to the park, and wait until all their activities are over.
        foreach (var player in players) player.Player.Do(() => GameManager.Instance.SwitchScene(SceneType.ParkScene, 0, null));
        // Wait runs ten frames per second instead of 20, so these three minutes take 1800 frames.
        park.Wait(180);
        return positionWatcher.Fault ?? positionWatcher.FindMissingResident();
    }

    private void SendPlayersToMiniGames()
    {
        foreach (var player in players)
        {
            // Each player draws a game of their own, so the two can be in different lobbies.
            var game = ChooseRandom([.. SubGames.All]);
            player.RecordAction($"plays {game}");
            player.Player.Do(() => SubGameNavigation.GoToLobby(game));
        }
        park.Wait(AbsenceSeconds);
    }

    private void StartRandomActivity(RandomPlayer randomPlayer)
    {
        var player = randomPlayer.Player;
        // A resident is drawn even for activities that don't involve one.
        var resident = ChooseRandom(park.Server.Get<Server.Residents>().All);
        var (uid, name) = (resident.Uid, resident.Profile.Name);
        // Numbers 0 to 6 have their own case, and 7 falls to the ranked mode.
        switch (random.Next(8))
        {
            case 0:
                randomPlayer.RecordAction($"marries {name}");
                // The coins are added directly to the account on the server, so that the ceremony
                // doesn't depend on what the player has earned.
                park.Server.Invoke(() => park.Server.Accounts.Change(
                    park.Server.Find(player.Uid)!.Account, user => user.AddMoney(Money.Types.Type.GoldCoin, CeremonyCoins)));
                player.Do(() => GameService.Instance.InviteBecomeCouple(uid, player.Uid));
                // Gives the resident six seconds to answer the invitation. The next request is
                // sent whatever the answer was.
                park.Run(6);
                player.Do(() => GameService.Instance.BecomeCouple(uid, player.Uid, "一起", null, null));
                park.Run(20);
                break;
            case 1:
                randomPlayer.RecordAction("parts");
                player.Do(() => GameService.Instance.DismissCouple((_, _) => { }));
                break;
            case 2:
                randomPlayer.RecordAction("goes to the dog");
                player.Do(() => GameManager.Instance.SwitchScene(SceneType.PetHomeScene, 0, null));
                park.Run(10);
                break;
            case 3:
                randomPlayer.RecordAction("goes to the woods");
                player.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
                park.Wait(40);
                break;
            case 4:
                randomPlayer.RecordAction($"races with {name}");
                // The invitation is sent from the callback, because the team's ID is known only
                // after the group has been created.
                player.Do(() => GameService.Instance.CreateNewGroup(
                    GameType.ParkourFree, made => GameService.Instance.CommonTeamInvite(made.TeamId[0], uid)));
                park.Run(6);
                player.Do(() => GameService.Instance.BeginMatch(GameType.ParkourFree));
                park.Run(8);
                // Half of the races are confirmed and half are cancelled, so both ways out of a
                // match are tried with the resident.
                if (random.Next(2) == 0) player.Do(() => GameService.Instance.MatchReady(GameType.ParkourFree));
                else player.Do(() => GameService.Instance.MatchCancel(GameType.ParkourFree));
                park.Run(10);
                break;
            case 5:
                randomPlayer.RecordAction($"calls {name} along");
                player.Do(() => GameService.Instance.OnSendCSFacilityStart(FacilityType.TferrisWheel, 2001, default, uid, 0));
                park.Run(10);
                break;
            case 6:
                randomPlayer.RecordAction("speaks");
                // Asks in the scene chat who wants to come along on the little train, and leaves
                // 20 seconds for reactions.
                player.Do(() => GameService.Instance.SendCSSceneChat("谁陪我去坐小火车？", CSSceneChat.Types.Type.Scene));
                park.Run(20);
                break;
            default:
                randomPlayer.RecordAction("plays the ranked mode");
                player.Do(() => SubGameNavigation.GoToLobby(SubGameType.Qualifying));
                park.Run(10);
                break;
        }
    }

    /// <summary>
    /// The list must not be empty: Next(0) returns 0, and reading the first item would throw.
    /// </summary>
    private T ChooseRandom<T>(IReadOnlyList<T> items) => items[random.Next(items.Count)];
}
