/*
 * Runs a trip from Run, which stores its options and starts the track animation, to End, which
 * stops the music and closes the door. In between, the other steps make the riders laugh, glide
 * and pose. Riders count only if they sit below a seat and match a uid in dynamicTrain, so without
 * it FindRiders returns an empty list. ChangeCar works through delayed steps, which the end and
 * destroy flags cancel.
 */
namespace Client;

/// <summary>
/// A train that carries one or two players once around the park. Its animation calls methods such as <see cref="TakePicture"/> along the
/// way.
/// </summary>
public sealed class Carriage : Component
{
    private const float LaughTime = 5;
    private const string Door = "world/env/RomanticPark/Other/Door/Door";

    public Animator? horseAnimation;
    public Animator? trackAnimation;
    public SoundSource? music;
    public SceneObject carriageObj;
    public SceneObject carriageSeat1;
    public SceneObject carriageSeat2;

    /// <summary>The decorated carriage that appears when one rider gives it to the other.</summary>
    public SceneObject carObj;
    public SceneObject carSeat1;
    public SceneObject carSeat2;
    public SceneObject changeParticle1;
    public SceneObject changeParticle2;

    private Animator? doorAnimation;
    /// <summary>
    /// Kept from Run, so that End stops the music only if this trip was to play it.
    /// </summary>
    private bool bgm;
    private bool openDoor;
    /// <summary>
    /// Set by End and cleared by Run. While it is true, delayed steps do nothing.
    /// </summary>
    private bool end;
    private bool destroy;
    /// <summary>
    /// Run doesn't clear this, so the carriage changes at most once.
    /// </summary>
    private bool changeCar;

    [NotASetting]
    public TrainController.DynamicTrain? dynamicTrain { get; set; }

    [NotASetting]
    public Action<TrainController.DynamicTrain?>? beginCallBack { get; set; }

    [NotASetting]
    public Action<TrainController.DynamicTrain?>? endCallBack { get; set; }

    [NotASetting]
    public Action<int>? takePicCallBack { get; set; }

    /// <summary>Starts the train's trip around the park.</summary>
    public void Run(bool playsMusic, bool opensDoor, Action<int>? onCameraPassed)
    {
        (this.bgm, this.openDoor, takePicCallBack) = (playsMusic, opensDoor, onCameraPassed);
        end = false;
        trackAnimation?.SetBool("run", true);
        if (playsMusic) music?.Play();
        // If no door is found, this stays null and SetDoorOpen does nothing.
        if (opensDoor) doorAnimation = World.Find(Door)?.Get<Animator>();
    }

    /// <summary>
    /// Looks in the decorated carriage second, because ChangeCar moves the riders there. Inactive
    /// players count, because riders are hidden during the change and must be found again to be
    /// shown.
    /// </summary>
    public Player? GetSeat1Player() => carriageSeat1.GetBelow<Player>(inactiveToo: true) ?? carSeat1.GetBelow<Player>(inactiveToo: true);

    public Player? GetSeat2Player() => carriageSeat2.GetBelow<Player>(inactiveToo: true) ?? carSeat2.GetBelow<Player>(inactiveToo: true);

    public void Begin()
    {
        Laugh();
        beginCallBack?.Invoke(dynamicTrain);
    }

    public void OpenDoor() => SetDoorOpen(true);

    public void TakePicture(int cameraIndex)
    {
        // Show the carriage and its riders for the photo, even while it is changing into a decorated one.
        List<SceneObject> hidden = carriageObj.IsActive || carObj.IsActive
            ? []
            : [carriageObj, .. FindRiders().Select(entry => entry.Rider.Object)];
        // In ChangeCar, both carriages are inactive from 2,000 to 3,000 ms. A photo at 2,500 ms
        // therefore shows the plain carriage and the riders, runs the callback, and hides them
        // again, so the change continues undisturbed.
        foreach (var thing in hidden) thing.IsActive = true;
        Laugh();
        takePicCallBack?.Invoke(cameraIndex);
        foreach (var thing in hidden) thing.IsActive = false;
    }

    public void End()
    {
        end = true;
        endCallBack?.Invoke(dynamicTrain);
        if (bgm) music?.Stop();
        SetDoorOpen(false);
    }

    public void BeginGlide()
    {
        Laugh();
        Glide(true);
    }

    public void EndGlide() => Glide(false);

    /// <summary>Replaces the carriage with a decorated one, while a cloud of sparks hides the change.</summary>
    public void ChangeCar()
    {
        if (changeCar || end || destroy) return;
        changeCar = true;
        changeParticle1.IsActive = true;
        // The three delays all count from this call, not from each other: the old carriage goes at
        // 2,000 ms, the new one appears at 3,000 ms, and the last sparks vanish at 4,000 ms.
        RunDuringRide(2000, () =>
        {
            carriageObj.IsActive = false;
            changeParticle1.IsActive = false;
            foreach (var (rider, _) in FindRiders()) rider.Object.IsActive = false;
            changeParticle2.IsActive = true;
        });
        RunDuringRide(3000, () =>
        {
            carObj.IsActive = true;
            // Riders are looked up anew in each step, so one who has left since the last step
            // isn't seated again.
            foreach (var (rider, seat) in FindRiders())
            {
                rider.Object.IsActive = true;
                rider.SetHangingPoint(seat.Transform);
                rider.PlaySitDownAnimation(true);
            }
        });
        RunDuringRide(4000, () => changeParticle2.IsActive = false);
    }

    protected override void OnCreate() => trackAnimation ??= Get<Animator>();

    protected override void OnDestroy() => destroy = true;

    /// <summary>
    /// Checks the flags when the delay is over, not when it starts, so a step that comes due after
    /// the end of the trip or the train's destruction is dropped.
    /// </summary>
    private void RunDuringRide(int delayMilliseconds, Action action) => TimerScheduler.Instance.DelayCall(delayMilliseconds, () =>
    {
        if (!end && !destroy) action();
    });

    private void Laugh()
    {
        foreach (var (rider, _) in FindRiders()) rider.Laugh(LaughTime);
    }

    /// <summary>Returns the riders, each with their seat in the decorated carriage.</summary>
    private List<(Player Rider, SceneObject Seat)> FindRiders()
    {
        var riders = new List<(Player, SceneObject)>();
        if (dynamicTrain is not { } ride) return riders;
        // The player below the seat must be the very one registered under the ride's uid; anyone
        // else there is left out.
        if (GetSeat1Player() is { } first && GameManager.Instance.GetPlayer(ride.uid1) == first) riders.Add((first, carSeat1));
        if (GetSeat2Player() is { } second && GameManager.Instance.GetPlayer(ride.uid2) == second) riders.Add((second, carSeat2));
        return riders;
    }

    /// <summary>
    /// Sets both flags to opposite values, so the animator never sees "open" and "close" true
    /// together. Does nothing if Run was told not to open the door.
    /// </summary>
    private void SetDoorOpen(bool isOpen)
    {
        if (!openDoor || !doorAnimation.IsAlive()) return;
        doorAnimation.SetBool("open", isOpen);
        doorAnimation.SetBool("close", !isOpen);
    }

    /// <summary>
    /// The horse either glides or runs, so each flag is the reverse of the other.
    /// </summary>
    private void Glide(bool isGliding)
    {
        horseAnimation?.SetBool("glide", isGliding);
        horseAnimation?.SetBool("run", !isGliding);
    }
}
