/*
 * Keeps the score of the apple-picking contest and plays it for residents. PutItemIntoBasket
 * changes the scores for players' requests and residents' moves alike, so both pass the same
 * checks. PlayForTeam makes one move per call: a resident with empty hands goes through PickApple,
 * one who holds something through CarryItemToBasket. Either can take several calls, because having
 * to walk ends the move. Between calls, treesByResident remembers the chosen trees, and the pauses
 * inherited from ContestRules set the pace.
 */
using DefProto;
using ContestTeam = DefProto.Team;

namespace Server;

/// <summary>
/// The contest in which teams carry apples from the trees to their baskets. Players can also put a worm into another team's basket, where
/// it eats an apple.
/// </summary>
public sealed class AppleContest(ParkServer server) : ContestRules(server)
{
    private const int Apple = 1;
    private const int Worm = 2;
    private const int ApplesPerWorm = 1;
    private const float Reach = 2.2f;

    private static readonly Refusal NoneLeft = new("OBE-033", "the player holds none of these");
    private static readonly Refusal WrongTeam = new("OBE-111", "that can't be given to this team");

    /// <summary>
    /// The tree that each resident has chosen, by uid. An entry keeps other residents from choosing
    /// the same tree. It goes when the resident has something to carry, or when the next game is
    /// prepared.
    /// </summary>
    private readonly Dictionary<long, int> treesByResident = [];

    public override Game.Types.Type Type => Game.Types.Type.PickApple;

    public override string Name => "摘苹果比赛";

    public override string Instructions => "从树上摇下苹果，送进收集筐！";

    public override void PrepareTeams(Scene woods, IReadOnlyCollection<ContestTeam> teams)
    {
        treesByResident.Clear();
        foreach (var team in teams)
        {
            (team.AppleNum, team.BugNum, team.BugReceiveNum) = (0, 0, 0);
            foreach (var mate in team.Players) (mate.AppleNum, mate.BugNum) = (0, 0);
        }
    }

    /// <summary>
    /// Worms put into other baskets decide between equal apples: 5 apples and 2 worms rank above 5
    /// apples and 1 worm. The sort is stable, so teams equal in both keep their order.
    /// </summary>
    public override IEnumerable<ContestTeam> RankTeams(IEnumerable<ContestTeam> teams) =>
        teams.OrderByDescending(team => team.AppleNum).ThenByDescending(team => team.BugNum);

    /// <summary>Puts a player's apple or worm into a basket. Returns null if no apple contest is being played.</summary>
    internal Answer<SCScenePlayerGift>? PutItemIntoBasket(Player player, Scene scene, CSScenePlayerGift request)
    {
        if (!IsBeingPlayed) return null;
        var contests = Server.Get<Contests>();
        if (contests.FindTeam(player) is not var (ownTeam, mate)) return NotPlaying;
        // Any other type counts as 0 held and is refused below, so the else branch further down
        // handles only worms.
        var heldAmount = request.TypeId switch { Apple => player.Item.AppleNum, Worm => player.Item.BugNum, _ => 0 };
        if (request.Amount != 1 || heldAmount < 1) return NoneLeft;
        // Compares two conditions: whether the target is the player's own team, and whether the
        // item is an apple. They must agree, so apples go only to the own team and worms only to
        // another.
        if (contests.FindTeam(request.TargetUid) is not { } target || target == ownTeam != (request.TypeId == Apple)) return WrongTeam;
        var eaten = 0;
        if (request.TypeId == Apple)
        {
            ownTeam.AppleNum++;
            mate.AppleNum++;
            player.Item.AppleNum--;
        }
        else
        {
            // An empty basket loses 0 apples, so the score can't become negative. The worm still
            // counts for the team that brought it.
            eaten = Math.Min(ApplesPerWorm, target.AppleNum);
            target.AppleNum -= eaten;
            target.BugReceiveNum++;
            ownTeam.BugNum++;
            mate.BugNum++;
            player.Item.BugNum--;
        }
        scene.MarkMoved(player);
        scene.AddEvent(new Event
        {
            TypeId = Event.Types.EventType.Gift,
            FromUid = player.Uid,
            FromTeamId = ownTeam.Id,
            TargetUid = target.Id,
            Item = new Item { TypeId = request.TypeId, Amount = 1 },
            Param1 = eaten,
        });
        contests.PushTeams(ownTeam == target ? [ownTeam] : [ownTeam, target]);
        return new SCScenePlayerGift { State = player.State, Item = player.Item };
    }

    public override void PlayForTeam(Resident resident, ContestTeam team, TeamMate mate)
    {
        if (resident.Scene is not { } scene || IsPaused(resident)) return;
        if (resident.Item.AppleNum + resident.Item.BugNum > 0) CarryItemToBasket(resident, scene, team);
        else PickApple(resident, scene);
    }

    private void PickApple(Resident resident, Scene scene)
    {
        var orchard = Server.Get<Orchard>();
        // Keep the same tree while walking there takes several calls, because the choice below is
        // random and would change the resident's course each time. Choose again once the tree has
        // no apple.
        if (!treesByResident.TryGetValue(resident.Uid, out var tree) || !orchard.HasApple(scene, tree))
        {
            var ripe = Enumerable.Range(1, Woods.Trees.Count)
                .Where(id => orchard.HasApple(scene, id) && !treesByResident.ContainsValue(id))
                .OrderBy(id => Vector3.Distance(GetTreePosition(id), resident.Position))
                .Take(5)
                .ToList();
            if (ripe.Count == 0)
            {
                PausePlayer(resident, 1);
                return;
            }
            treesByResident[resident.Uid] = tree = ripe[Server.Random.Next(ripe.Count)];
        }
        if (WalkIfOutOfReach(resident, GetTreePosition(tree))) return;
        orchard.ShakeTree(resident, scene, new CSScenePlayerAction { TargetUid = tree });
        PausePlayer(resident, 1 + 2 * Server.Random.NextDouble());
    }

    private void CarryItemToBasket(Resident resident, Scene scene, ContestTeam team)
    {
        treesByResident.Remove(resident.Uid);
        if (WalkIfOutOfReach(resident, Woods.Baskets.MinBy(basket => Vector3.Distance(basket, resident.Position)))) return;
        var carriesWorm = resident.Item.BugNum > 0;
        // A resident who holds both kinds brings the worm first. It goes to the best other team in
        // the current ranking.
        var target = carriesWorm ? Server.Get<Contests>().RankedTeams.First(other => other != team) : team;
        // The answer isn't used. After a refusal the resident still holds the item, and tries
        // again after the pause.
        PutItemIntoBasket(
            resident, scene, new CSScenePlayerGift { TargetUid = target.Id, TypeId = carriesWorm ? Worm : Apple, Amount = 1 });
        PausePlayer(resident, 0.5 + 1.5 * Server.Random.NextDouble());
    }

    /// <summary>Makes a resident walk to a tree or a basket that is out of reach. Returns whether they have to walk.</summary>
    private bool WalkIfOutOfReach(Resident resident, Vector3 target)
    {
        if (Vector3.Distance(resident.Position, target) <= Reach) return false;
        // Aim for 1.8 instead of the full 2.2, so that the resident ends up within reach and the
        // next call can act.
        MakeResidentWalk(resident, Woods.GetApproachPosition(target, resident.Position, Reach - 0.4f), 3.2f);
        return true;
    }

    /// <summary>
    /// Tree ids start at 1, but list indexes at 0: tree 1 is Trees[0].
    /// </summary>
    private static Vector3 GetTreePosition(int treeId) => Woods.Trees[treeId - 1];
}
