using Server;

namespace Client.Tests.MiniGames;

/// <summary>Runs through a parkour course with a player's character, using the joystick and the jump button like a person.</summary>
public sealed class Sprinter(ParkPlayer player)
{
    private readonly Course course = new(player.Do(() => ParkourDataManager.Instance.ChunkIds.ToArray()));
    private List<CourseStep> way = [];
    private int next;
    private Vector3 last;
    private double restsUntil;

    public int Falls { get; private set; }

    /// <summary>Describes where the player is, for the message of a failed test.</summary>
    public string Place => $"{course.Parts[way[Math.Min(next, way.Count - 1)].PartIndex]} step {next} at {last}";

    /// <summary>Steers the player for one frame.</summary>
    /// <returns>False when the player has reached the finish.</returns>
    public bool Steer() => player.Do(() =>
    {
        var self = GameManager.Instance.selfPlayer!;
        var at = self.Transform.Position;
        if (way.Count == 0)
        {
            var isBlue = ParkourDataManager.Instance.SelfPlayerColor == DefProto.Color.Cblue;
            way = course.CreateSteps(
                SceneMan.Instance.GetCurrentSceneController<SceneParkourController>()!.chunkController.SelfTrackId(), isBlue);
            last = at;
        }
        var isRising = at.Y > last.Y;
        if (Vector3.Distance(at, last) > 1.5f)
        {
            Falls++;
            // Wait for a different time after each fall. Otherwise, the player could miss the same moving platform again and again.
            restsUntil = self.World.Time.RealNow + Falls % 4 * 0.4;
            next = way.FindIndex(step => step.Position.Z > at.Z + 0.1f);
        }
        last = at;
        self.moveVector = default;
        if (next >= way.Count) return false;
        if (self.World.Time.RealNow < restsUntil) return true;
        var step = way[next];
        var left = (step.Position - at) with { Y = 0 };
        if (left.Length() < 0.25f || (step.Kind == CourseStepKind.Run && left.Z < -0.1f))
        {
            if (step.Kind != CourseStepKind.HoldWallSwitch || IsOpen(step)) next++;
            return next < way.Count;
        }
        if (step.Kind == CourseStepKind.HoldSwitch)
        {
            next++;
            return true;
        }
        if (step.Kind == CourseStepKind.Jump && IsAtEdge(at) && !IsThere(step)) return true;
        // The joystick's direction is relative to the camera.
        var yaw = self.World.Visuals.Main!.Transform.Angles.Y * Angle.ToRadians;
        var ahead = Vector3.Normalize(left);
        self.moveVector = new System.Numerics.Vector2(
            ahead.X * MathF.Cos(yaw) - ahead.Z * MathF.Sin(yaw), ahead.X * MathF.Sin(yaw) + ahead.Z * MathF.Cos(yaw));
        // Wait at the edge, because the player can't jump again so soon after the last jump.
        if (step.Kind == CourseStepKind.Jump && IsAtEdge(at) && at.Z > way[next - 1].Position.Z && !isRising) self.moveVector = default;
        self.jumpFlag = (step.Kind == CourseStepKind.Jump && IsAtEdge(at)) || IsArmNear(self);
        return true;
    });

    private bool IsAtEdge(Vector3 at) => next == 0 || Vector3.Distance(at with { Y = 0 }, way[next - 1].Position with { Y = 0 }) < 0.6f;

    /// <summary>Returns whether there is a platform to land on. Some platforms move, or disappear for some time.</summary>
    private bool IsThere(CourseStep step) =>
        player.World.Physics.Raycast(step.Position + new Vector3(0, 1.5f, 0), -Vector3.UnitY, out _, 3);

    private bool IsOpen(CourseStep step) =>
        player.World.FindAll<L1Chunk1>().Any(
            chunk => MathF.Abs(chunk.Transform.Position.X - step.TrackMiddle) < 1 && !chunk.m_WallObj!.IsActive);

    private static bool IsArmNear(SelfPlayer self) => self.World.FindAll<ChunkDevice_RollerKiller>().Any(arm =>
    {
        var way = self.Transform.Position - arm.Transform.Position;
        if ((way with { Y = 0 }).Length() > 2.9f) return false;
        var ahead = ((MathF.Atan2(way.X, way.Z) * Angle.ToDegrees - arm.Transform.Angles.Y) % 180 + 180) % 180;
        return ahead < 32;
    });
}
