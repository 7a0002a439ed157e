/*
 * Replays a throw from the machine states that arrive. OnShot works out the points from two
 * successive scores, Shot starts the player's animation, and ReleaseBall creates the ball when
 * that animation calls for it. The new scores are passed along as a callback and appear only when
 * the Basketball reaches its endTime, so the display doesn't give away the result during the
 * flight.
 */
using DefProto;

namespace Client;

/// <summary>Shows the throws at a basketball machine. Each client calculates the flight of the balls by itself.</summary>
public sealed partial class BasketballMachine
{
    private const int VelocityChange = 2;
    private const int PointsWithTrail = 2;
    private const float BackSpin = -30;
    private const float SoundVolume = 0.5f;
    private const string FlyingBall = "Assets/Art_Demo/Environment/Basketball/Prefabs/Basketball_02.prefab";
    private const float LaughTime = 1.5f;
    private const string Goal = "Assets/Art_Demo/Environment/Basketball/Sound/goal.wav";
    private const string Throw = "Assets/Art_Demo/Environment/Basketball/Sound/Throw.mp3";

    private static void PlaySound(string path) => SoundManager.Instance.PlayEffectMusic(path, volume: SoundVolume);

    private void OnShot(BasketballMachineState? previousState, BasketballMachineState state)
    {
        if (!IsFromThisMachine(state)) return;
        // The rebound object is on for a miss: a score that stays at 5 activates it, a rise from 5
        // to 7 doesn't. Without a previous state nothing can be compared, so it stays off.
        reboundObj.IsActive = previousState is not null && previousState.CurScore >= state.CurScore;
        Shot(state.Shot, previousState is null ? 0 : state.CurScore - previousState.CurScore, () =>
        {
            UpdateCurrentScore(state.CurScore);
            UpdateBestScore(state);
            shotEndCallback?.Invoke();
        });
    }

    private void Shot(BasketballMachineState.Types.BasketballShot shot, int points, Action onShotEnd)
    {
        if (GameManager.Instance.GetPlayer(currentUid) is not { } player) return;
        // Has to be set before the animation starts, because the player object runs it to let go
        // of the ball.
        player.shootAction = () => ReleaseBall(shot, points, onShotEnd);
        player.PlayBasketballShotAnim();
        if (IsOwnGame) PlaySound(Throw);
        shotCallback?.Invoke();
    }

    private void ReleaseBall(BasketballMachineState.Types.BasketballShot shot, int points, Action onShotEnd)
    {
        SetHeldBallVisible(false);
        if (ResourceManager.Instance.LoadSceneObject(FlyingBall)?.Get<Basketball>() is not { } ball) return;
        var from = shotPointObj.Transform;
        ball.Transform.Position = from.Position;
        ball.OnEnd(onShotEnd);
        // Only a throw worth two points, such as 5 to 7, gets the trail.
        ball.wonderfulObj.IsActive = points == PointsWithTrail;
        if (ball.Object.Get<Body>() is not { } body || shot.Dat is not { } way) return;
        var push = from.DirectionToLocal(way);
        // A velocity change ignores the ball's mass, while an impulse has less effect on a heavier
        // ball.
        if (shot.ForceMode == VelocityChange) body.AddVelocity(push);
        else body.AddImpulse(push);
        body.AddTorque(from.Right * BackSpin);
    }

    /// <summary>
    /// Plays the effects of a hit and leaves the scores alone, which come from the machine's state.
    /// The locally calculated flight therefore can't change the result.
    /// </summary>
    private void OnHitGoal(SceneObject ballObject)
    {
        // Objects other than thrown balls can touch the goal and are ignored.
        if (ballObject.Get<Basketball>() is not { } ball) return;
        goalParticle.Play();
        net.Play("pocket");
        FlashLamp();
        GameManager.Instance.GetPlayer(currentUid)?.Laugh(LaughTime);
        ball.wonderfulObj.IsActive = false;
        if (IsOwnGame) PlaySound(Goal);
    }
}
