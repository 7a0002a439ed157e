/*
 * Passes each server event to the method that handles its kind. EventHandlers collects the methods
 * marked with SceneEvent once, through reflection, and Show looks up the event's TypeId there and
 * calls the method on this instance. The handlers find characters with GetPlayer and trees in
 * interactiveTreeMap, then show effects or messages.
 */
using System.Reflection;
using Kind = DefProto.Event.Types.EventType;

namespace Client;

/// <summary>Shows events that the server reports, such as a gift or a shaken apple tree.</summary>
public sealed partial class GameManager
{
    /// <summary>
    /// The binding flags find non-public instance methods, so a public or static handler would be
    /// missed. ToDictionary throws if two methods are marked with the same kind.
    /// </summary>
    private static readonly Dictionary<Kind, MethodInfo> EventHandlers =
        (from method in typeof(GameManager).GetMethods(BindingFlags.Instance | BindingFlags.NonPublic)
         from mark in method.GetCustomAttributes<SceneEventAttribute>()
         select (mark.Kind, method)).ToDictionary(pair => pair.Kind, pair => pair.method);

    public void Show(DefProto.Event sceneEvent)
    {
        // Kinds without a handler are ignored. CreateDelegate throws if a handler's signature
        // doesn't fit, which shows up only when such an event arrives.
        if (EventHandlers.TryGetValue(sceneEvent.TypeId, out var method)) method.CreateDelegate<Action<DefProto.Event>>(this)(sceneEvent);
    }

    [SceneEvent(Kind.Tree)]
    private void OnInteractiveTree(DefProto.Event sceneEvent)
    {
        if (GetPlayer(sceneEvent.FromUid) is not { } player || sceneEvent.Item is not { } item) return;
        player.ShowInteractWithTree(item.TypeId, item.Amount);
        // TargetUid holds the tree's number here, not a player's uid. The tree named
        // "Tree_Fruits_Apples (3)" has the number 3.
        var index = (int)sceneEvent.TargetUid;
        interactiveTreeMap.GetValueOrDefault(index)?.ShowInteractiveAnim();
        SceneMan.Instance.GetCurrentSceneController<SceneMainController>()?.UpdateTreeData(
            index, sceneEvent.CurAppleNum, sceneEvent.ProductAppleTime);
        if (player != selfPlayer) return;
        DataManager.Instance.interactTreeTime = TimeUtil.GetLocalTimeStampToMilliseconds();
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_INTERACT_TREE, ("result", item.TypeId));
    }

    [SceneEvent(Kind.RefreshTree)]
    private void OnRefreshTree(DefProto.Event sceneEvent) => SceneMan.Instance.GetCurrentSceneController<SceneMainController>()
        ?.UpdateTreeData((int)sceneEvent.TargetUid, sceneEvent.CurAppleNum, sceneEvent.ProductAppleTime);

    [SceneEvent(Kind.ServerMessage)]
    private void OnServerMessage(DefProto.Event sceneEvent) => UIManager.Instance.ShowServerMessage(sceneEvent.ServerMessageParam);

    [SceneEvent(Kind.Gift)]
    private void OnSendGift(DefProto.Event sceneEvent)
    {
        if (sceneEvent.Item is not { } item) return;
        var data = DataManager.Instance;
        var sender = GetPlayer(sceneEvent.FromUid);
        if (SceneMan.Instance.GetCurrentSceneType() == SceneType.ParkScene && sceneEvent.TargetUid == data.uid
            && sender is not null && TableManager.Instance.GetItemByID(item.ItemConfigId) is { } row)
            Util.ShowFlyText($"{sender.playerData.nick_name}将{row.Name}转赠于您");
        if (item.TypeId is Apple or Worm)
        {
            // The amount is negated because the sender loses the items: a gift of 3 apples shows
            // as -3.
            sender?.playerTip?.ShowItemChangeEffect(item.TypeId, -item.Amount);
            if (data.activityState == ActivityState.Gaming)
            {
                // While a contest game runs, TargetUid is looked up as a team id, so the
                // recipient's effect below is left to the other branch.
                if (item.TypeId == Worm && sender is not null) ShowWormMessage(sceneEvent, sender);
            }
            else
            {
                GetPlayer(sceneEvent.TargetUid)?.ShowAcceptGift(item.TypeId, item.Amount, sceneEvent.Param1);
                if (item.TypeId == Worm && sender is not null && sceneEvent is { Param1: > 0 and var eaten } && sceneEvent.TargetUid == data.uid)
                    Util.ShowFlyText($"【{sender.playerData.nick_name}】的虫子吃掉了你{eaten}个苹果");
            }
        }
        // Only the sender's own client reports the gift, so that those who merely see it don't
        // count it again.
        if (sceneEvent.FromUid != data.uid) return;
        TrackPointManager.TrackPoint(
            TrackPointManager.EVENT_SEND_GIFT, ("target_uid", sceneEvent.TargetUid), ("item_type", item.TypeId),
            ("item_count", item.Amount), ("act_state", data.activityState));
    }

    private static void ShowWormMessage(DefProto.Event sceneEvent, Player sender)
    {
        var data = DataManager.Instance;
        var target = data.GetTeamData((int)sceneEvent.TargetUid);
        var team = data.GetTeamData(sceneEvent.FromTeamId);
        if (target is null || team is null) return;
        var (name, eaten) = (sender.playerData.nick_name, sceneEvent.Param1);
        var loss = eaten > 0 ? $"吃掉了对方{eaten}个苹果" : "可惜对方还没有苹果";
        // Test for the player's own worm first, because the teammate case would match it too. If
        // neither team is the player's, no message appears.
        if (team.Id == data.selfTeamID && sender.isSelf)
            Util.ShowFlyText($"您对【{target.Name}】使用了虫子，{loss}");
        else if (team.Id == data.selfTeamID)
            Util.ShowFlyText($"队友【{name}】对【{target.Name}】使用了虫子，{loss}");
        else if (target.Id == data.selfTeamID)
            Util.ShowFlyText($"【{team.Name}】的【{name}】对您的队伍使用了虫子，{(eaten > 0 ? $"吃掉了{eaten}个苹果" : "可是没有苹果可吃")}");
    }
}
