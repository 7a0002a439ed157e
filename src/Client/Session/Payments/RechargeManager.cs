/*
 * Opens the recharge window and carries a payment from request to result. RequestRecharge
 * describes the payment in a RechargeAction and lets UIPayment ask for consent. A refusal goes
 * straight to OnRechargeResult with code 1, while consent makes TakePayment call the host app on a
 * worker thread and return to the main thread with the outcome. OnRechargeResult reports the
 * result, stores it in the action, and only then runs the caller's callback.
 */
using System.Globalization;

namespace Client;

/// <summary>Lets players buy coins, and takes their payments.</summary>
public sealed class RechargeManager : SingletonPersistent<RechargeManager>
{
    public void Init() { }

    /// <summary>Returns whether the player has too few coins. If so, they are asked to buy more.</summary>
    public bool CheckCoinAndrRecharge(long needCoin, string source)
    {
        var data = DataManager.Instance;
        var has = data.goldCoin + data.giftCoin;
        // Costs of zero or less return first, because a negative number cast to ulong would become
        // huge. The second test keeps the subtraction below from wrapping: a cost of 300 with 35
        // coins leaves a diffCoin of 265.
        if (needCoin <= 0 || has >= (ulong)needCoin) return false;
        Util.ShowFlyText(data.CanRecharge ? "金币及礼物币不足，请充值" : "金币及礼物币不足", 2);
        if (data.CanRecharge)
            UIManager.Instance.OpenPopWindow(
                UIDef.UIRecharge, args: new RechargeController.Arg { source = source, diffCoin = (ulong)needCoin - has });
        // This is also true when buying is disabled and no window was opened, since the coins are
        // still too few.
        return true;
    }

    /// <summary>Opens the window to buy coins. Returns false if the player isn't allowed to buy any.</summary>
    /// <param name="source">The window from which the player comes.</param>
    public bool OpenRechargeWindow(string source)
    {
        if (!DataManager.Instance.CanRecharge)
        {
            Util.ShowFlyText("功能已关闭", 2);
            return false;
        }
        UIManager.Instance.OpenPopWindow(UIDef.UIRecharge, args: new RechargeController.Arg { source = source });
        return true;
    }

    /// <summary>Asks the player to confirm a payment, and then takes it.</summary>
    /// <param name="actionResult">Runs once, when the payment has succeeded, failed or been cancelled.</param>
    public void RequestRecharge(
        int rmb, int coin, string channel, int fkId, string fkStrID, string source, Action<RechargeAction> actionResult)
    {
        // The uuid is the last 16 hex digits of a new GUID, read as 64 bits. The first of them is
        // at least 8, so the number is negative, and FormatHex gives the same digits back.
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
        // Nobody has answered yet, so this report has "success" as false and "code" as -1. The
        // channel is added here because GetReportValues leaves it out.
        var request = GetReportValues(action);
        request["channel"] = channel;
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_REQUEST_RECHARGE, request);
        UIManager.Instance.ShowSubPopWindow(UIDef.UIPayment, args: new UIPayment.Arg(action, agrees =>
        {
            if (agrees) TakePayment(action, actionResult);
            else OnRechargeResult(action, "", 1, "已取消支付", actionResult);
        }));
    }

    /// <summary>Payments in progress aren't cancelled, because players would lose their money.</summary>
    public override void Clear() { }

    internal static Dictionary<string, string> GetReportValues(RechargeAction payment) => new()
    {
        ["rmb"] = payment.rmb.ToString(),
        ["coin"] = payment.coin.ToString(),
        ["fkid"] = payment.fkId.ToString(),
        ["source"] = payment.source,
        ["uuid"] = FormatHex(payment.uuid),
        ["success"] = payment.platformSucc ? "true" : "false",
        ["code"] = payment.platformCode.ToString(),
        ["errorMsg"] = payment.platformMsg ?? "",
    };

    private static void TakePayment(RechargeAction payment, Action<RechargeAction> onPaymentEnded)
    {
        // Both objects are looked up before the task starts, so the worker thread doesn't have to
        // go through the singletons.
        var host = ClientSettings.Current.HostApp;
        var frames = PlatformCompatManager.Instance.mainThreadWorker;
        Task.Run(() =>
        {
            // Code 0 stands unless Pay throws. An exception becomes code 1 with its message and an
            // empty order, so the caller still gets an answer.
            var (order, code, message) = ("", 0, "");
            try
            {
                order = host.Pay(payment.rmb, payment.fkId, payment.channel, payment.uuid);
            }
            catch (Exception failure)
            {
                (code, message) = (1, failure.Message);
            }
            // The callback changes windows and texts, so it has to leave the worker thread.
            frames.RunOnMainThread(() => OnRechargeResult(payment, order, code, message, onPaymentEnded));
        });
    }

    private static void OnRechargeResult(
        RechargeAction payment, string order, int code, string message, Action<RechargeAction> onPaymentEnded)
    {
        // This runs before the outcome is stored. The "Result" values are therefore the new ones,
        // while currentPlatformCode is still -1 and currentOrder still null.
        TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_RECHARGE_RESULT, ("ResultOrder", order), ("ResultUUID", FormatHex(payment.uuid)),
            ("ResultSuccess", code == 0), ("ResultMsg", message), ("currentFKid", payment.fkId), ("currentFKStrid", payment.fkStrID),
            ("ResultCode", code), ("currentRmb", payment.rmb), ("currentCoin", payment.coin), ("currentSource", payment.source),
            ("currentChannel", payment.channel), ("currentUUID", FormatHex(payment.uuid)), ("currentPlatformSucc", payment.platformSucc),
            ("currentPlatformMsg", payment.platformMsg), ("currentOrder", payment.order), ("currentPlatformCode", payment.platformCode),
            ("currentStatus", "1"));
        (payment.order, payment.platformSucc, payment.platformMsg, payment.platformCode) = (order, code == 0, message, code);
        onPaymentEnded(payment);
    }

    /// <summary>
    /// Pads to 16 digits, so 1 becomes 0000000000000001. Negative numbers appear as their 64-bit
    /// pattern, without a sign.
    /// </summary>
    private static string FormatHex(long number) => number.ToString("X16");
}
