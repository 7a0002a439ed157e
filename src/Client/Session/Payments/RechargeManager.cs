using System.Globalization;

namespace Client;

/// <summary>Sees to it that the player can pay, and has payments made.</summary>
public sealed class RechargeManager : SingletonPersistent<RechargeManager>
{
    public void Init() { }

    /// <summary>True when the player lacks coins for something and must not go on; they are offered to buy some.</summary>
    public bool CheckCoinAndrRecharge(long needCoin, string source)
    {
        var data = DataManager.Instance;
        var has = data.goldCoin + data.giftCoin;
        if (needCoin <= 0 || has >= (ulong)needCoin) return false;
        Util.ShowFlyText(data.CanRecharge ? "金币及礼物币不足，请充值" : "金币及礼物币不足", 2);
        if (data.CanRecharge)
            UIManager.Instance.OpenPopWindow(
                UIDef.UIRecharge, args: new RechargeController.Arg { source = source, diffCoin = (ulong)needCoin - has });
        return true;
    }

    /// <summary>Lets the player buy coins; false when they can't.</summary>
    /// <param name="source">From where they come.</param>
    public bool OfferCoins(string source)
    {
        if (!DataManager.Instance.CanRecharge)
        {
            Util.ShowFlyText("功能已关闭", 2);
            return false;
        }
        UIManager.Instance.OpenPopWindow(UIDef.UIRecharge, args: new RechargeController.Arg { source = source });
        return true;
    }

    /// <summary>Has the player asked for the money, and takes it when they agree.</summary>
    /// <param name="actionResult">Gets the payment once it is paid, refused or given up; every payment has one answer.</param>
    public void RequestRecharge(
        int rmb, int coin, string channel, int fkId, string fkStrID, string source, Action<RechargeAction> actionResult)
    {
        var action = new RechargeAction
        {
            rmb = rmb,
            coin = coin,
            channel = channel,
            fkId = fkId,
            fkStrID = fkStrID,
            source = source,
            uuid = long.Parse(Guid.NewGuid().ToString("N")[16..], NumberStyles.HexNumber, CultureInfo.InvariantCulture),
        };
        var request = Describe(action);
        request["channel"] = channel;
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_REQUEST_RECHARGE, request);
        UIManager.Instance.ShowSubPopWindow(UIDef.UIPayment, args: new UIPayment.Arg(action, agrees =>
        {
            if (agrees) Pay(action, actionResult);
            else OnRechargeResult(action, "", 1, "已取消支付", actionResult);
        }));
    }

    /// <summary>Payments under way are the player's money: they outlive a clear.</summary>
    public override void Clear() { }

    internal static Dictionary<string, string> Describe(RechargeAction action) => new()
    {
        ["rmb"] = action.rmb.ToString(),
        ["coin"] = action.coin.ToString(),
        ["fkid"] = action.fkId.ToString(),
        ["source"] = action.source,
        ["uuid"] = Hex(action.uuid),
        ["success"] = action.platformSucc ? "true" : "false",
        ["code"] = action.platformCode.ToString(),
        ["errorMsg"] = action.platformMsg ?? "",
    };

    private static void Pay(RechargeAction action, Action<RechargeAction> actionResult)
    {
        var host = ClientSettings.Current.HostApp;
        var frames = PlatformCompatManager.Instance.mainThreadWorker;
        Task.Run(() =>
        {
            var (order, code, message) = ("", 0, "");
            try
            {
                order = host.Pay(action.rmb, action.fkId, action.channel, action.uuid);
            }
            catch (Exception failure)
            {
                (code, message) = (1, failure.Message);
            }
            frames.RunOnMainThread(() => OnRechargeResult(action, order, code, message, actionResult));
        });
    }

    private static void OnRechargeResult(RechargeAction action, string order, int code, string message, Action<RechargeAction> actionResult)
    {
        TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_RECHARGE_RESULT, ("ResultOrder", order), ("ResultUUID", Hex(action.uuid)),
            ("ResultSuccess", code == 0), ("ResultMsg", message), ("currentFKid", action.fkId), ("currentFKStrid", action.fkStrID),
            ("ResultCode", code), ("currentRmb", action.rmb), ("currentCoin", action.coin), ("currentSource", action.source),
            ("currentChannel", action.channel), ("currentUUID", Hex(action.uuid)), ("currentPlatformSucc", action.platformSucc),
            ("currentPlatformMsg", action.platformMsg), ("currentOrder", action.order), ("currentPlatformCode", action.platformCode),
            ("currentStatus", "1"));
        (action.order, action.platformSucc, action.platformMsg, action.platformCode) = (order, code == 0, message, code);
        actionResult(action);
    }

    private static string Hex(long number) => number.ToString("X16");
}
