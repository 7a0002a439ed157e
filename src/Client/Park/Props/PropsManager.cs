/*
 * Sends the use of a prop to the server and, separately, shows the effects of props that were
 * used. UseProp takes a free prop if there is one and otherwise buys and uses one in a single
 * request. It shows no effect itself: that happens in ShowPropInstantEffect, which GameManager
 * calls for a scene event. HaveFreeProps decides both the payment here and the price label in the
 * prop window, so the two follow the same rule.
 */
namespace Client;

/// <summary>Uses props, such as hammers and boxing gloves, on other players, and shows their effects.</summary>
public sealed class PropsManager : Singleton<PropsManager>, IOnClear
{
    private const int Hammer = 200001;
    private const int Glove = 200003;
    private const int Blessing = 100008;

    /// <summary>Whether the player may use a hammer for free, because their team has just won a contest.</summary>
    private static bool HasWonHammer
    {
        get
        {
            // The pattern also requires gameShowData to be set, which UseFreeProp relies on when
            // it writes the flag.
            var data = DataManager.Instance;
            return data is { activityState: ActivityState.Show, activityRole: ActivityRole.Player, gameShowData.UseFreeProps: false }
                && data.gameResultData?.WinnerId == data.selfTeamID;
        }
    }

    public bool HaveFreeProps(int propID) =>
        (propID == Hammer && HasWonHammer) || DataManager.Instance.propCountDict.GetValueOrDefault(propID) > 0;

    /// <summary>
    /// The won hammer goes before the counted ones. With a won hammer and two in stock, the first
    /// use only sets the flag, and the next one takes from the stock.
    /// </summary>
    public void UseFreeProp(int propID)
    {
        if (propID == Hammer && HasWonHammer) DataManager.Instance.gameShowData!.UseFreeProps = true;
        else DataManager.Instance.ConsumeFreeProp(propID, 1);
    }

    public void UseProp(int propID, int count, long targetUid)
    {
        // Only the hammer is blocked, and only while a ghost chase is being played.
        if (propID == Hammer && DataManager.Instance.activityState == ActivityState.Gaming
            && ActivityManager.Instance.GetCurrentActivityType() == ActivityType.GhostChase)
        {
            Util.ShowFlyText("比赛中，该道具暂不可用");
            return;
        }
        // Both success callbacks complete this map with the cost, so a refused use is not tracked.
        var map = new Dictionary<string, string>
        {
            ["target_uid"] = targetUid.ToString(),
            ["prop_id"] = propID.ToString(),
            ["scene"] = SceneMan.Instance.GetCurrentSceneType().ToString(),
        };
        // Checked before the price, so a free prop needs no coins.
        if (HaveFreeProps(propID))
        {
            GameService.Instance.PropsUse(propID, count, targetUid, () =>
            {
                // Runs only on success, so a refusal leaves the free prop unspent.
                UseFreeProp(propID);
                map["cost"] = "0";
                TrackPointManager.TrackPoint(TrackPointManager.EVENT_USE_PROP, map);
            }, ShowRefusal);
            return;
        }
        // A missing table row, or true from the coin check, ends the call before a request is
        // sent.
        if (TableManager.Instance.GetPropsByID(propID) is not { } row || RechargeManager.Instance.CheckCoinAndrRecharge(row.Price, "Prop"))
            return;
        GameService.Instance.GoodsBuyAndUse(propID, count, targetUid, DefProto.Type.Eprops, relation =>
        {
            map["relation_id"] = relation;
            map["cost"] = row.Price.ToString();
            TrackPointManager.TrackPoint(TrackPointManager.EVENT_USE_PROP, map);
        }, ShowRefusal);
    }

    /// <summary>Shows the effect of a prop that one player has used on another.</summary>
    public void ShowPropInstantEffect(long fromUid, long targetUid, int propID, int count)
    {
        // Either player may be missing. The cases below test for the ones they need, and the name
        // has a fallback.
        var (from, target) = (GameManager.Instance.GetPlayer(fromUid), GameManager.Instance.GetPlayer(targetUid));
        var name = from?.playerData.nick_name ?? "未知玩家";
        var isMe = targetUid == DataManager.Instance.uid;
        // A case whose condition fails shows nothing. The glove needs both players because it
        // flies from one to the other, while the hammer needs only the target. The blessing is
        // announced only to its receiver.
        switch (propID)
        {
            case Blessing when isMe && TableManager.Instance.GetGiftByID(Blessing) is { } gift:
                ToastTextQueue.ToastText($"收到【{name}】献上的爱神的祝福", gift.NoticeTime, ToastTextQueue.TYPE.GIFT);
                break;
            case Glove when from is not null && target is not null:
                ResourceManager.Instance.LoadSceneObject(UIDef.EffectGlove)?.Get<GloveProp>()?.Play(from, target);
                if (isMe) Util.ShowFlyText($"受到来自【{name}】的拳套攻击！");
                break;
            case Hammer when target is not null:
                ShowHammerEffect(target);
                if (isMe) Util.ShowFlyText($"受到来自【{name}】的锤子攻击！");
                break;
        }
    }

    public static void ShowHammerEffect(Player target)
    {
        if (ResourceManager.Instance.LoadSceneObject(UIDef.EffectHammer) is not { } hammer) return;
        hammer.SetParent(target.GetAvatarHeadObj() ?? target.Object);
        // Must follow SetParent, because the local transform is relative to the parent. This puts
        // the hammer at the head, or at the player's object if there is no head.
        hammer.Transform.ResetLocalTransform();
        // HammerProp does nothing on a strike without a living target, so it has to be set here.
        if (hammer.Get<HammerProp>() is { } strike) strike.Target = target;
    }

    /// <summary>
    /// There is nothing to reset, because the counts and flags are kept in DataManager.
    /// </summary>
    public void OnClear() { }

    private static void ShowRefusal(string errorCode, string message)
    {
        if (errorCode == "OBE-506") Util.ShowFlyText("对方版本过低");
    }
}
