/*
 * Switches the dog between path finding and running straight, by the gap to its target.
 * ChoosePathOrStraightLine runs on each frame and sets followByAgent, which rotate and move then
 * read.
 */
namespace Client;

/// <summary>Finds the way to a player who is far ahead of the dog. Over short distances, the dog runs straight to them.</summary>
public sealed partial class SelfPetDog
{
    private const float DirectDistance = 3;
    private static readonly float[] DetectDistances = [0.5f, 1, 3, 10, 100];

    private NavAgent agent = null!;
    private bool agentIsStop = true;
    private bool followByAgent;

    private void CreatePathfinder()
    {
        agent = Object.Add<NavAgent>();
        agent.TurnSpeed = 360;
        agent.Speed = Run;
        // The agent only supplies a velocity; RunAlongPathTo moves the capsule with it, so gravity
        // and collisions still apply.
        agent.MovesObject = false;
        StopPathfinding();
    }

    private void ChoosePathOrStraightLine()
    {
        if (SceneMan.Instance.GetCurrentSceneType() != SceneType.ParkScene) return;
        followByAgent = targetPlayer is { } target && GetGapTo(target) > DirectDistance;
        if (followByAgent && agentIsStop) StartPathfinding();
        else if (!followByAgent && !agentIsStop) StopPathfinding();
    }

    private void StartPathfinding()
    {
        // Off the mesh the dog runs straight instead, and the next frame tries again because
        // agentIsStop is still true.
        followByAgent = agent.IsOnMesh;
        if (!followByAgent) return;
        agentIsStop = agent.IsStopped = false;
        agent.TurnsObject = true;
        // Starting at the current speed avoids a halt at the switch.
        agent.Velocity = Transform.Forward * _speed;
    }

    private void StopPathfinding()
    {
        agent.TurnsObject = false;
        agent.Velocity = default;
        agent.Destination = null;
        agentIsStop = agent.IsStopped = true;
    }

    private void RunAlongPathTo(Player target)
    {
        // The search widens until it finds ground near the player; if all five distances fail, the
        // previous destination stays.
        foreach (var distance in DetectDistances)
        {
            if (!World.Navigation.FindNearest(target.Transform.Position, distance, out var ground)) continue;
            agent.Destination = ground;
            break;
        }
        var delta = World.Time.Delta;
        _speed = MathF.Round(Maths.Lerp(_speed, agent.Velocity.Length(), delta * SpeedChangeRate), 3);
        _controller.Move((agent.Velocity + new Vector3(0, _verticalVelocity, 0)) * delta);
        PlayRunAnim(true, true);
    }
}
