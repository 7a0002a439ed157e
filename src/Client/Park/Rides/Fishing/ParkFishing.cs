using DefProto;

namespace Client;

/// <summary>A pier at the lake with a fishing rod. It shows who is fishing there, and what the local player has caught.</summary>
[Rides(FacilityType.Tfishing, EventType.ParkFishingsStateUpdate, IsInGuide = true)]
public sealed partial class ParkFishing : Component, IHasInteractiveTip, IRide<FishingState>
{
    private const string AnimUp = "Up";
    private const int ShowTime = 500;
    private const float LaughTime = 3;
    private const float RareToastTime = 5;
    private const float HalfWidth = 0.9f;
    private const float RodRange = 0.4f;

    public int machineId;

    /// <summary>The fish that hangs on the rod after a catch.</summary>
    public SceneObject FishGo;
    public Animator Rod;

    /// <summary>What players click when they want to fish here.</summary>
    public Collider FishingContainer;

    /// <summary>Points along the pier to the rod. Players walk from one to the next, so that they don't cut through the water.</summary>
    public SceneObject[] Way = [];

    private readonly List<int> RunningTimer = [];
    private Player? currentFishingPlayer;
    private FishingState? fishingState;
    private bool isFishing;
    private ParkFishingResult? fishingResultView;

    public int MachineID => machineId;

    public bool IsIdle => !isFishing;

    public IEnumerable<(SceneObject Thing, string Type)> Tips => [(FishingContainer.Object, Global.TAG_Fishing)];

    /// <summary>Lets the player walk along the pier to the rod.</summary>
    public void LeadToRod(SelfPlayer player, Action onArrived)
    {
        var localPosition = Transform.ToLocal(player.Transform.Position);
        WalkToPoint(MathF.Abs(localPosition.X) < HalfWidth && localPosition.Z > 0 ? Way.Length - 1 : 0);

        void WalkToPoint(int step) =>
            player.GoToTarget(Way[step].Transform, step == Way.Length - 1 ? onArrived : () => WalkToPoint(step + 1));
    }

    public void OnServicePush(IDictionary<int, FishingState> states)
    {
        if (!states.TryGetValue(machineId, out var state)) return;
        // The player took too long to decide who gets the catch, so they keep it.
        if (state.PlayerId == 0 && fishingResultView.IsAlive()) fishingResultView.OnClickTake();
        if (state.RareItem is { } rare)
        {
            if (GameManager.Instance.GetPlayer(state.RarePlayerId) is { isSelf: false } lucky)
                ToastTextQueue.ToastText(
                    $"{lucky.playerData.nick_name}成功钓上幸运宝箱，里边竟然开出{GetRewardName(rare.ItemConfigId)}", RareToastTime,
                    ToastTextQueue.TYPE.GIFT);
            return;
        }
        if (GameManager.Instance.GetPlayer(state.PlayerId) is { } player) StartFishing(player, state);
        else if (state.PlayerId == 0 && isFishing && currentFishingPlayer is not SelfPlayer) PutRodDown();
    }

    public void StartFishing(Player player, FishingState state)
    {
        // Updates from the server mustn't restart the local player's fishing animation.
        if (isFishing && currentFishingPlayer is SelfPlayer) return;
        StopTimers();
        if (player is SelfPlayer self)
        {
            GameManager.Instance.BeginTask(this, ScreenControls.Moving);
            // Put the player back at the rod if they have been pushed away.
            var rodPosition = Way[^1].Transform.Position;
            if (Vector3.Distance(self.Transform.Position, rodPosition) > RodRange) self.ForceSetPosition(rodPosition);
            self.ForceSetRotation(Transform.Angles.Y);
            // Look over the player's shoulder, from high enough to see the float between the rod and the railing.
            CameraController.Instance?.TurnSlowly(Vector3.Transform(Transform.Forward, Angle.YawToRotation(-14)), pitch: 24);
        }
        (currentFishingPlayer, fishingState, isFishing) = (player, state, true);
        SetPackUpRodTime();
    }

    public void SetPackUpRodTime()
    {
        var end = fishingState!.BeginTimestamp + fishingState.Duration;
        if (end < TimeUtil.GetServerTimeStampToMilliseconds())
        {
            SkipFishingAnimation();
            return;
        }
        FishGo.IsActive = false;
        Rod.ResetTrigger(AnimUp);
        Rod.Play("StartFishing");
        RunningTimer.Add(TimerScheduler.Instance.CallAt(end, PickUpRod));
        if (currentFishingPlayer is SelfPlayer)
            UIManager.Instance.OpenLevelWindow(
                UIDef.UIParkFishingProgress,
                args: new ParkFishingProgress.Arg { duration = fishingState.Duration, startTimeStamp = fishingState.BeginTimestamp });
    }

    public void PickUpRod()
    {
        Rod.SetTrigger(AnimUp);
        FishGo.IsActive = true;
        currentFishingPlayer?.Laugh(LaughTime);
        RunningTimer.Add(TimerScheduler.Instance.DelayCall(ShowTime, EndCatchAnimation));
    }

    public void CloseBaseView()
    {
        if (fishingResultView.IsAlive()) fishingResultView.Close();
        fishingResultView = null;
    }

    public static string GetRewardName(int itemId) => TableManager.Instance.GetItemByID(itemId)?.Name ?? "";

    protected override void OnStart() => FishGo.IsActive = false;

    protected override void OnEnable() => EventDispatcher.Instance.AddListener<IDictionary<int, FishingState>>(
        EventType.ParkFishingsStateUpdate, OnServicePush);

    protected override void OnDisable()
    {
        if (EventDispatcher.CheckNull()) return;
        EventDispatcher.RemoveListenersOf(this);
        StopTimers();
    }

    public static IEnumerable<long> GetRiderUids(FishingState state) => [state.PlayerId];

    private void UnfreezePlayer() => GameManager.Instance.EndTask(this);

    /// <summary>Frees the rod after its user has left without waiting for a fish.</summary>
    private void PutRodDown()
    {
        StopTimers();
        Rod.SetTrigger(AnimUp);
        EndCatchAnimation();
    }

    private void StopTimers()
    {
        foreach (var timer in RunningTimer) TimerScheduler.Instance.StopTimer(timer);
        RunningTimer.Clear();
    }

    private void ResetCast() => (isFishing, currentFishingPlayer, fishingState) = (false, null, null);

    /// <summary>Skips the fishing animation if a fish has already bitten. The local player still gets their catch.</summary>
    private void SkipFishingAnimation()
    {
        var (player, state) = (currentFishingPlayer, fishingState!);
        ResetCast();
        if (player is not SelfPlayer) return;
        if (fishingResultView.IsAlive()) return;
        SendGiftToSelf(state);
        UnfreezePlayer();
    }

    private void EndCatchAnimation()
    {
        if (currentFishingPlayer is SelfPlayer && currentFishingPlayer.IsAlive()) ShowCatch(fishingState!.Clone());
        FishGo.IsActive = false;
        ResetCast();
    }

    private void ShowCatch(FishingState caught)
    {
        UIManager.Instance.OpenPopWindow(
            UIDef.UIParkFishingResult, window => fishingResultView = window as ParkFishingResult, new ParkFishingResult.Arg
            {
                fishingState = caught,
                CloseCallback = KeepCatch,
                TakeCallback = KeepCatch,
                SendCallback = () =>
                {
                    SelectFriendToSendGift(caught);
                    UnfreezePlayer();
                },
            });

        void KeepCatch()
        {
            SendGiftToSelf(caught);
            UnfreezePlayer();
        }
    }
}
