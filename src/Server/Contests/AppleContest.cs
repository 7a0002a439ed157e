using DefProto;
using ContestTeam = DefProto.Team;

namespace Server;

/// <summary>Who brings the most apples from the trees to the baskets. A worm that is let loose eats some of another team's.</summary>
public sealed class AppleContest(ParkServer server) : ContestRules(server)
{
    private const int Apple = 1;
    private const int Worm = 2;
    private const int Bite = 1;
    private const float Reach = 2.2f;

    private static readonly Refusal NoneLeft = new("OBE-033", "the player holds none of these");
    private static readonly Refusal WrongTeam = new("OBE-111", "that can't be given to this team");

    private readonly Dictionary<long, int> trees = [];

    public override Game.Types.Type Type => Game.Types.Type.PickApple;

    public override string Name => "摘苹果比赛";

    public override string Way => "从树上摇下苹果，送进收集筐！";

    public override void Begin(Scene woods, IReadOnlyCollection<ContestTeam> teams)
    {
        trees.Clear();
        foreach (var team in teams)
        {
            (team.AppleNum, team.BugNum, team.BugReceiveNum) = (0, 0, 0);
            foreach (var mate in team.Players) (mate.AppleNum, mate.BugNum) = (0, 0);
        }
    }

    public override IEnumerable<ContestTeam> Rank(IEnumerable<ContestTeam> teams) =>
        teams.OrderByDescending(team => team.AppleNum).ThenByDescending(team => team.BugNum);

    /// <summary>Somebody puts an apple into their team's basket, or a worm into another's.</summary>
    /// <returns>None when something else is played.</returns>
    internal Answer<SCScenePlayerGift>? Hand(Player player, Scene scene, CSScenePlayerGift request)
    {
        if (!IsOn) return null;
        var contests = Server.Get<Contests>();
        if (contests.FindTeam(player) is not var (own, mate)) return NotPlaying;
        var held = request.TypeId switch { Apple => player.Item.AppleNum, Worm => player.Item.BugNum, _ => 0 };
        if (request.Amount != 1 || held < 1) return NoneLeft;
        if (contests.FindTeam(request.TargetUid) is not { } target || target == own != (request.TypeId == Apple)) return WrongTeam;
        var eaten = 0;
        if (request.TypeId == Apple)
        {
            own.AppleNum++;
            mate.AppleNum++;
            player.Item.AppleNum--;
        }
        else
        {
            eaten = Math.Min(Bite, target.AppleNum);
            target.AppleNum -= eaten;
            target.BugReceiveNum++;
            own.BugNum++;
            mate.BugNum++;
            player.Item.BugNum--;
        }
        scene.Move(player);
        scene.Happen(new Event
        {
            TypeId = Event.Types.EventType.Gift,
            FromUid = player.Uid,
            FromTeamId = own.Id,
            TargetUid = target.Id,
            Item = new Item { TypeId = request.TypeId, Amount = 1 },
            Param1 = eaten,
        });
        contests.PushTeams(own == target ? [own] : [own, target]);
        return new SCScenePlayerGift { State = player.State, Item = player.Item };
    }

    public override void Play(Resident resident, ContestTeam team, TeamMate mate)
    {
        if (resident.Scene is not { } scene || Rests(resident)) return;
        if (resident.Item.AppleNum + resident.Item.BugNum > 0) Deliver(resident, scene, team);
        else Pick(resident, scene);
    }

    private void Pick(Resident resident, Scene scene)
    {
        var orchard = Server.Get<Orchard>();
        if (!trees.TryGetValue(resident.Uid, out var tree) || !orchard.HasApple(scene, tree))
        {
            var ripe = Enumerable.Range(1, Woods.Trees.Count)
                .Where(id => orchard.HasApple(scene, id) && !trees.ContainsValue(id))
                .OrderBy(id => Vector3.Distance(PlaceOf(id), resident.Position))
                .Take(5)
                .ToList();
            if (ripe.Count == 0)
            {
                Rest(resident, 1);
                return;
            }
            trees[resident.Uid] = tree = ripe[Server.Random.Next(ripe.Count)];
        }
        if (Comes(resident, PlaceOf(tree))) return;
        orchard.Shake(resident, scene, new CSScenePlayerAction { TargetUid = tree });
        Rest(resident, 1 + 2 * Server.Random.NextDouble());
    }

    private void Deliver(Resident resident, Scene scene, ContestTeam team)
    {
        trees.Remove(resident.Uid);
        if (Comes(resident, Woods.Baskets.MinBy(basket => Vector3.Distance(basket, resident.Position)))) return;
        var carriesWorm = resident.Item.BugNum > 0;
        var target = carriesWorm ? Server.Get<Contests>().Standing.First(other => other != team) : team;
        Hand(resident, scene, new CSScenePlayerGift { TargetUid = target.Id, TypeId = carriesWorm ? Worm : Apple, Amount = 1 });
        Rest(resident, 0.5 + 1.5 * Server.Random.NextDouble());
    }

    /// <summary>Still on the way to a thing.</summary>
    private bool Comes(Resident resident, Vector3 thing)
    {
        if (Vector3.Distance(resident.Position, thing) <= Reach) return false;
        Walk(resident, Woods.Before(thing, resident.Position, Reach - 0.4f), 3.2f);
        return true;
    }

    private static Vector3 PlaceOf(int tree) => Woods.Trees[tree - 1];
}
