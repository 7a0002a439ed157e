using BallRecord = DefProto.Billiards.Types.Ball;

namespace Client;

/// <summary>A ball on the billiards table. It plays its sounds, records fouls, and rolls into the tray after being potted.</summary>
public sealed class LockZPosition : Component
{
    private const int Black = 8;
    private const float Depth = -0.24f;
    private const float FallTime = 0.35f;
    private const float SameSoundTime = 0.03f;

    /// <summary>Shortest time before a potted ball rolls into the tray, in seconds.</summary>
    private const float TrayDelay = 3.5f;
    private const float TraySpacing = 2;

    private static readonly Vector3 trayPos = new(2.32f, -6.33f, Depth);

    /// <summary>The sounds of hitting another ball, of falling into a pocket, and of hitting a cushion.</summary>
    public SoundSource[] audioSources = [];

    public SceneObject look;

    private Vector3 falls;
    private double pottedTime;
    private double trayTime;
    private float trayStopX;
    private bool poted;
    private bool firstBallPot;

    /// <summary>Whether the ball is on the table.</summary>
    [NotASetting]
    public bool ballActive { get; private set; } = true;

    [NotASetting]
    public int BallNumber { get; internal set; }

    /// <summary>Whether the potted ball has stopped in the tray.</summary>
    [NotASetting]
    public bool ballMoved { get; private set; }

    [NotASetting]
    internal RollingBall rigid { get; set; } = new();

    public bool IsAtRest => rigid.IsAtRest;

    private static BilliardGameManager Table => BilliardGameManager.Instance;

    /// <summary>Returns the ball's position and movement as a message for the other clients.</summary>
    internal BallRecord ToMessage(int ballNumber) => new()
    {
        Id = ballNumber,
        IsFinished = !ballActive,
        Transform = new BallRecord.Types.Transform
        {
            Position = new Vector3(rigid.Position, Depth),
            Rotation = rigid.Rotation,
            Speed = new Vector3(rigid.Velocity, 0),
            AngularSpeed = rigid.Spin,
        },
    };

    /// <summary>Applies a position and movement that another client has sent.</summary>
    internal void ApplyReceivedState(in BallState state)
    {
        (rigid.Position, rigid.Velocity, rigid.Spin, rigid.Rotation) =
            (state.position.DropZ(), state.velocity.DropZ(), state.angleVelocity, state.rotation);
        // The client that simulates the shot decides whether the ball has been potted.
        if (!state.ballActive && ballActive) RemoveFromTable();
        else if (state.ballActive && !ballActive) ReturnToTable();
        if (ballActive) ShowAtSimulatedPosition();
    }

    /// <summary>Puts the ball on the table and stops it.</summary>
    public void PlaceOnTable(Vector2 position)
    {
        rigid.Stop();
        rigid.Position = position;
        if (!ballActive) ReturnToTable();
        ShowAtSimulatedPosition();
    }

    /// <summary>Removes a ball that was potted before the player joined the match.</summary>
    public void DisableByServer()
    {
        RemoveFromTable();
        pottedTime -= TrayDelay;
    }

    internal void ShowAtSimulatedPosition()
    {
        Transform.Position = new Vector3(rigid.Position, Depth);
        Transform.Rotation = rigid.Rotation;
    }

    /// <summary>Plays the sound of a collision, and records a foul if the white ball hits a forbidden ball first.</summary>
    internal void OnBallHit(LockZPosition otherBall, float impactSpeed)
    {
        Play(0, impactSpeed / 7);
        if (BallNumber != 0 || Table.firstBallTouched || Table.cueController is not { isServer: true }) return;
        Table.firstBallTouched = true;
        if (!Table.playersHaveTypes || Table.IsLegalTarget(otherBall.BallNumber, ownTeam: true)) return;
        Table.wasFault = true;
        Table.faultMessage = Table.HasPottedAllBalls(ownTeam: true) ? "You failed to hit 8 ball"
            : Table.ownSolids ? "You failed to hit solid ball"
            : "You failed to hit striped ball";
    }

    internal void OnCushionHit(float impactSpeed)
    {
        Play(2, impactSpeed * 0.125f);
        if (Table.firstBallTouched) Table.ballTouchedBand++;
        if (BallNumber != 0) Table.ballTouchBeforeStrike.Add(BallNumber);
    }

    internal void OnPotted(Vector2 pocketPosition, SceneObject? effectPlace)
    {
        if (poted) return;
        Play(1, 1);
        Table.ballTouchedBand++;
        if (BallNumber == 0)
        {
            Table.wasFault = true;
            Table.faultMessage = "You poted cue ball";
        }
        else
        {
            RecordPottedBall();
            Table.cueController?.ShowPotEffect(this, effectPlace?.Transform.Position ?? Transform.Position);
        }
        RemoveFromTable();
        falls = new Vector3(pocketPosition, 0);
    }

    protected override void OnFrame()
    {
        if (ballActive || pottedTime < 0) return;
        var since = World.Time.GetSecondsSince(pottedTime);
        if (trayTime == 0)
        {
            var share = Math.Clamp(since / FallTime, 0, 1);
            Transform.Position = Vector3.Lerp(Transform.Position, falls with { Z = 0.6f }, share);
            Transform.LocalScale = Vector3.One * (1 - 0.6f * share);
            look.IsActive = since < FallTime;
            if (since > TrayDelay && BallNumber != 0) ScheduleRollIntoTray();
        }
        else if (World.Time.Now >= trayTime && !ballMoved)
        {
            RollIntoTray();
        }
    }

    private void RecordPottedBall()
    {
        if (BallNumber == Black) Table.iLost = true;
        else if (!firstBallPot)
        {
            firstBallPot = true;
            if (BallNumber > Black) Table.noTypesPotedStriped = true;
            else Table.noTypesPotedSolid = true;
        }
        if (Table.cueController is not { isServer: true }) return;
        if (BallNumber == Black) Table.iWon |= Table.HasPottedAllBalls(ownTeam: true);
        else if (!Table.playersHaveTypes || BallNumber < Black == Table.ownSolids) Table.validPot = true;
    }

    private void RemoveFromTable()
    {
        ballActive = rigid.IsOnTable = false;
        poted = true;
        ballMoved = false;
        rigid.Stop();
        trayTime = 0;
        pottedTime = World.Time.Now;
        falls = Transform.Position;
        if (BallNumber != 0) PotedBallsGUIController.Find(World)?.OnBallPotted(BallNumber);
    }

    private void ReturnToTable()
    {
        ballActive = rigid.IsOnTable = true;
        poted = false;
        look.IsActive = true;
        Transform.LocalScale = Vector3.One;
    }

    /// <summary>Chooses when the ball rolls into the tray, so that potted balls arrive one after the other.</summary>
    private void ScheduleRollIntoTray()
    {
        trayTime = Math.Max(World.Time.Now, Table.messageTime + TraySpacing);
        Table.messageTime = trayTime;
        var before = Table.balls.Count(ball => ball != this && ball is { ballActive: false, BallNumber: not 0 } && ball.trayTime != 0);
        trayStopX = -2.5f + before * BallTable.Radius * 2.04f;
    }

    private void RollIntoTray()
    {
        var since = World.Time.GetSecondsSince(trayTime);
        look.IsActive = true;
        Transform.LocalScale = Vector3.One;
        var x = MathF.Max(trayPos.X - since * 2.2f, trayStopX);
        Transform.Position = trayPos with { X = x };
        Transform.Rotation = Quaternion.CreateFromAxisAngle(Vector3.UnitY, (trayPos.X - x) / BallTable.Radius);
        ballMoved = x <= trayStopX;
    }

    /// <summary>Plays a sound. If several balls make the same sound at once, the quieter ones are skipped.</summary>
    private void Play(int soundIndex, float volume)
    {
        if (soundIndex >= audioSources.Length || volume < 0.01f) return;
        volume = MathF.Min(volume, 1);
        if (Table.balls.Any(
            ball => ball.audioSources[soundIndex] is { IsPlaying: true, Time: < SameSoundTime } now && now.Volume >= volume)) return;
        audioSources[soundIndex].Volume = volume;
        audioSources[soundIndex].Play();
    }
}
