using Server;

namespace Client.Tests.MiniGames;

/// <summary>Runs through a parkour course with a player's character, using the joystick and the jump button like a person.</summary>
public sealed class Sprinter(ParkPlayer player)
{
    private readonly Course course = new(player.Do(() => ParkourDataManager.Instance.ChunkIds.ToArray()));
    private List<CourseStep> path = [];
    private int nextStep;
    private Vector3 lastPosition;
    private double waitUntil;

    public int Falls { get; private set; }

    /// <summary>Describes where the player is, for the message of a failed test.</summary>
    public string PositionDescription =>
        $"{course.Parts[path[Math.Min(nextStep, path.Count - 1)].PartIndex]} step {nextStep} at {lastPosition}";

    /// <summary>Steers the player for one frame. Returns false when the player has reached the finish.</summary>
    public bool SteerUnlessFinished() => player.Do(() =>
    {
        var self = GameManager.Instance.selfPlayer!;
        var position = self.Transform.Position;
        if (path.Count == 0)
        {
            var isBlue = ParkourDataManager.Instance.SelfPlayerColor == DefProto.Color.Cblue;
            path = course.CreateResidentPath(
                SceneMan.Instance.GetCurrentSceneController<SceneParkourController>()!.chunkController.SelfTrackId(), isBlue);
            lastPosition = position;
        }
        var isRising = position.Y > lastPosition.Y;
        if (Vector3.Distance(position, lastPosition) > 1.5f)
        {
            Falls++;
            // Wait a different length of time after each fall, so that the player doesn't keep missing the same moving platform.
            waitUntil = self.World.Time.RealNow + Falls % 4 * 0.4;
            nextStep = path.FindIndex(step => step.Position.Z > position.Z + 0.1f);
        }
        lastPosition = position;
        self.moveVector = default;
        if (nextStep >= path.Count) return false;
        if (self.World.Time.RealNow < waitUntil) return true;
        var step = path[nextStep];
        var distance = (step.Position - position) with { Y = 0 };
        if (distance.Length() < 0.25f || (step.Kind == CourseStepKind.Run && distance.Z < -0.1f))
        {
            if (step.Kind != CourseStepKind.HoldWallSwitch || IsWallOpen(step)) nextStep++;
            return nextStep < path.Count;
        }
        if (step.Kind == CourseStepKind.HoldSwitch)
        {
            nextStep++;
            return true;
        }
        if (step.Kind == CourseStepKind.Jump && IsAtPlatformEdge(position) && !HasPlatform(step)) return true;
        // The joystick's direction is relative to the camera.
        var yaw = self.World.Visuals.MainCamera!.Transform.Angles.Y * Angle.ToRadians;
        var direction = Vector3.Normalize(distance);
        self.moveVector = new System.Numerics.Vector2(
            direction.X * MathF.Cos(yaw) - direction.Z * MathF.Sin(yaw), direction.X * MathF.Sin(yaw) + direction.Z * MathF.Cos(yaw));
        // Wait at the edge, because the player can't jump again immediately after landing.
        if (step.Kind == CourseStepKind.Jump && IsAtPlatformEdge(position) && position.Z > path[nextStep - 1].Position.Z && !isRising)
            self.moveVector = default;
        self.jumpFlag = (step.Kind == CourseStepKind.Jump && IsAtPlatformEdge(position)) || IsRotatingArmNear(self);
        return true;
    });

    private bool IsAtPlatformEdge(Vector3 position) =>
        nextStep == 0 || Vector3.Distance(position with { Y = 0 }, path[nextStep - 1].Position with { Y = 0 }) < 0.6f;

    /// <summary>Returns whether there is a platform to land on. Some platforms move or disappear for a while.</summary>
    private bool HasPlatform(CourseStep step) =>
        player.World.Physics.Raycast(step.Position + new Vector3(0, 1.5f, 0), -Vector3.UnitY, out _, 3);

    private bool IsWallOpen(CourseStep step) =>
        player.World.FindAll<L1Chunk1>().Any(
            chunk => MathF.Abs(chunk.Transform.Position.X - step.TrackMiddle) < 1 && !chunk.m_WallObj!.IsActive);

    private static bool IsRotatingArmNear(SelfPlayer self) => self.World.FindAll<ChunkDevice_RollerKiller>().Any(arm =>
    {
        var way = self.Transform.Position - arm.Transform.Position;
        if ((way with { Y = 0 }).Length() > 2.9f) return false;
        var ahead = ((MathF.Atan2(way.X, way.Z) * Angle.ToDegrees - arm.Transform.Angles.Y) % 180 + 180) % 180;
        return ahead < 32;
    });
}
