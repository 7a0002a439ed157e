namespace Client;

/// <summary>Lets players who share a train give each other a decorated carriage. Everyone in the park sees the carriage change.</summary>
public sealed partial class TrainController
{
    /// <summary>
    /// How long riders can give a carriage after the departure, in milliseconds. Later, the ride would end before the carriage appears.
    /// </summary>
    private const int GiftTime = 56_000;

    private UIPopWindow? sendCarriageGiftController;

    public void OnClickGift()
    {
        if (FindCompanion() is not { playerData: var companion }) return;
        UIManager.Instance.OpenPopWindow(
            UIDef.UITrainGift, window => sendCarriageGiftController = window, new SendCarriageGiftController.Arg
            {
                targetPlayerId = companion.uid,
                targetPlayerName = companion.nick_name,
                targetAvatar = companion.avatar,
                giftId = GiftManager.GiftLoveCarId,
                uiName = "park_TTrainStationGift",
            });
    }

    public void OnRecvGift(GiftManager.GiftInfo gift)
    {
        var (from, target) = (gift.giftEvent.FromUid, gift.giftEvent.TargetUid);
        var isOwn = currentSelfTrain is { } ride && new[] { ride.uid1, ride.uid2 }.Any(uid => uid != 0 && (uid == from || uid == target));
        if (gift.giftLocalConfig.NoticeTime > 0 && (isOwn || gift.giftLocalConfig.BroadcastAll)) ShowGiftMessage(gift);
        if (isOwn)
        {
            currentSelfTrain!.train.Get<Carriage>()?.ChangeCar();
            CloseGiftWindow();
        }
        else if (currentSelfTrain is null)
        {
            FetchCarriage(target, from)?.train.Get<Carriage>()?.ChangeCar();
        }
    }

    public DynamicTrain? FetchCarriage(long firstRiderUid, long secondRiderUid) =>
        currentOtherTrains.Values.FirstOrDefault(
            ride => ride.uid1 == firstRiderUid || ride.uid1 == secondRiderUid || ride.uid2 == firstRiderUid || ride.uid2 == secondRiderUid);

    private void OfferGift(DynamicTrain ride)
    {
        SetGiftButtonVisible(true);
        TimerScheduler.Instance.DelayCall(GiftTime, () =>
        {
            if (currentSelfTrain == ride) CloseGiftWindow();
        });
    }

    /// <summary>Returns the other rider in the player's train, or null if there is none.</summary>
    private Player? FindCompanion() => currentSelfTrain is { } ride
        ? GameManager.Instance.GetPlayer(ride.uid1 == DataManager.Instance.uid ? ride.uid2 : ride.uid1)
        : null;

    /// <summary>Closes the gift window if one of the two riders leaves the park.</summary>
    private void OnPlayerExitScene(List<Player> leavingPlayers)
    {
        if (currentSelfTrain is { } ride
            && leavingPlayers.Exists(player => player.playerData.uid == ride.uid1 || player.playerData.uid == ride.uid2))
            CloseGiftWindow();
    }

    private void CloseGiftWindow()
    {
        SetGiftButtonVisible(false);
        if (sendCarriageGiftController.IsAlive()) sendCarriageGiftController.Close();
        sendCarriageGiftController = null;
    }

    private static void ShowGiftMessage(GiftManager.GiftInfo gift)
    {
        var own = DataManager.Instance.uid;
        var from = gift.giftEvent.FromUid == own ? "你" : gift.FromName;
        var target = gift.giftEvent.TargetUid == own ? "你" : gift.TargetName;
        ToastTextQueue.ToastText(
            $"{from} 送给 {target} 一个 {gift.giftLocalConfig.Name}", gift.giftLocalConfig.NoticeTime, ToastTextQueue.TYPE.GIFT);
    }

    private void SetGiftButtonVisible(bool isVisible)
    {
        if (GameManager.Instance.mainUI is not { carriageGiftButton: { } button }) return;
        button.Click.Remove(OnClickGift);
        if (isVisible) button.Click.Add(OnClickGift);
        button.Object.IsActive = isVisible;
    }
}
