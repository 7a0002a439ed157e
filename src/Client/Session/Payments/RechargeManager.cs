using System.Globalization;

namespace Client;

/// <summary>Sees to it that the player can pay, and has payments made.</summary>
public sealed class RechargeManager : SingletonPersistent<RechargeManager>
{
    public void Init() { }

    /// <summary>True when the player lacks coins for something and must not go on; they are offered to buy some.</summary>
    public bool CheckCoinAndrRecharge(int needCoin, string source)
    {
        var data = DataManager.Instance;
        var has = data.goldCoin + data.giftCoin;
        if (needCoin <= 0 || has >= (ulong)needCoin) return false;
        if (data.CanRecharge)
            UIManager.Instance.OpenPopWindow(RechargeController.Template, args: new RechargeController.Arg { source = source, diffCoin = (ulong)needCoin - has });
        else
            Util.ShowFlyText("余额不足", 1);
        return true;
    }

    /// <param name="actionResult">Gets the payment once the host has answered; every payment has one answer.</param>
    public void RequestRecharge(int rmb, int coin, string channel, int fkId, string fkStrID, string source, Action<RechargeAction> actionResult)
    {
        var action = new RechargeAction
        {
            rmb = rmb,
            coin = coin,
            channel = channel,
            fkId = fkId,
            fkStrID = fkStrID,
            source = source,
            uuid = BitConverter.ToInt64(Guid.NewGuid().ToByteArray()) | long.MinValue,
        };
        var host = ClientSettings.Current.Host;
        var platform = PlatformCompatManager.Instance;
        Task.Run(() =>
        {
            try
            {
                action.order = host.Pay(rmb, fkId, channel, action.uuid);
                action.platformSucc = true;
            }
            catch (Exception failure)
            {
                action.platformMsg = failure.Message;
            }
            platform.mainThreadWorker.RunOnMainThread(() =>
            {
                TrackPointManager.TrackPoint(TrackPointManager.EVENT_REQUEST_RECHARGE, Describe(action));
                actionResult(action);
            });
        });
    }

    /// <summary>Payments under way are the player's money: they outlive a clear.</summary>
    public override void Clear() { }

    internal static Dictionary<string, string> Describe(RechargeAction action) => new()
    {
        ["rmb"] = action.rmb.ToString(CultureInfo.InvariantCulture),
        ["coin"] = action.coin.ToString(CultureInfo.InvariantCulture),
        ["fkid"] = action.fkId.ToString(CultureInfo.InvariantCulture),
        ["source"] = action.source,
        ["uuid"] = action.uuid.ToString("X16", CultureInfo.InvariantCulture),
        ["success"] = action.platformSucc ? "true" : "false",
        ["errorMsg"] = action.platformMsg ?? "",
    };
}
