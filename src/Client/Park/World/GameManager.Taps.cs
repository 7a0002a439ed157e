using System.Reflection;

namespace Client;

/// <summary>Handles clicks on players, trees and other objects in the scene.</summary>
public sealed partial class GameManager
{
    private const float TapRange = 10;
    private const int ShakeInterval = 2000;
    private const int Apple = 1;
    private const int Worm = 2;

    private static readonly Dictionary<string, MethodInfo> ClickHandlers =
        (from method in typeof(GameManager).GetMethods(BindingFlags.Instance | BindingFlags.NonPublic | BindingFlags.Public)
         from mark in method.GetCustomAttributes<TapAttribute>()
         select (mark.ItemType, method)).ToDictionary(pair => pair.ItemType, pair => pair.method);

    private UIPlayerInteractivePanel? playerInteractivePanel;

    /// <summary>The tree that the player shook last, and can't shake again for two seconds.</summary>
    private int lastShakenTree;

    /// <summary>The player or resident whose interaction buttons are open.</summary>
    [NotASetting]
    public Player? optPlayer { get; private set; }

    /// <summary>Handles a click on an object. Returns false if clicks on this kind of object have no effect.</summary>
    public bool HandleClick(string itemType, SceneObject thing)
    {
        if (!ClickHandlers.TryGetValue(itemType, out var method)) return false;
        CloseOperation();
        method.CreateDelegate<Action<SceneObject>>(this)(thing);
        return true;
    }

    public void CloseOperation()
    {
        if (optPlayer is null) return;
        optPlayer = null;
        HidePlayerInteractivePanel();
    }

    public void ShowPlayerInteractivePanel(Player player)
    {
        if (!playerInteractivePanel.IsAlive())
            UIManager.Instance.OpenLevelWindow(
                UIDef.UIPlayerInteractivePanel, window => playerInteractivePanel = window as UIPlayerInteractivePanel);
        playerInteractivePanel?.ShowPanel(player);
    }

    public void HidePlayerInteractivePanel() => playerInteractivePanel?.HidePanel();

    /// <summary>Returns whether the player can shake a tree now. If not, tells them why.</summary>
    public bool CheckCanInteractiveTreeAndNotice(int treeId)
    {
        var data = DataManager.Instance;
        if (selfPlayer is { inHammerDizz: true }) return false;
        if (data.activityState == ActivityState.Gaming && data.activityRole != ActivityRole.Player) return ShowRefusal("活动比赛中，暂时无法操作");
        if (data.activityState == ActivityState.Gaming && (data.appleNum > 0 || data.bugNum > 0))
            return ShowRefusal("活动比赛中只能携带一个，赶紧送回营地收集筐吧");
        if (data.activityState == ActivityState.Start) return ShowRefusal("活动即将开始，请稍等");
        if (SceneMan.Instance.GetCurrentSceneController<SceneMainController>()?.GetTreeData(treeId) is not { AppleNum: 0 } tree)
            return true;
        var left = tree.ProductTime - TimeUtil.GetServerTimeStampToMilliseconds();
        return left <= 0 || ShowRefusal("这棵树的苹果摘完了，下个苹果还需要等待" + Util.GetTimeFormatWordString((int)((left + 999) / 1000)));
    }

    public void UpdateAllTreeState()
    {
        foreach (var tree in interactiveTreeMap.Values) tree.UpdateData();
    }

    public void UpdateTreeState(int treeId) => interactiveTreeMap.GetValueOrDefault(treeId)?.UpdateData();

    /// <summary>Makes the player follow someone. If that isn't possible, tells the player why, and returns false.</summary>
    public bool FollowPlayer(long uid)
    {
        var data = DataManager.Instance;
        var scene = SceneMan.Instance.GetCurrentSceneType();
        var park = ParkDataManager.Instance;
        if (scene == SceneType.ParkourScene || (scene == SceneType.ParkScene && park.IsInFacility(data.uid) && !park.IsSeated))
            return ShowRefusal("暂不可用");
        // Don't let players win a contest by just following a friend. In the apple contest, they still have to pick the apples.
        if (data.activityState == ActivityState.Gaming && ActivityManager.Instance.GetCurrentActivityType() != ActivityType.AppleContest)
            return ShowRefusal("比赛中，暂不可用");
        if (data.activityState == ActivityState.Show) return ShowRefusal("暂不可用");
        if (data.byBanList.Contains(uid)) return ShowRefusal("跟随玩家失败");
        if (!netPlayerMap.TryGetValue(uid, out var player)) return ShowRefusal("该玩家已离开");
        park.StandUp(() => selfPlayer?.FollowPlayer(player));
        Util.ShowFlyText("跟随玩家：" + player.playerData.nick_name);
        return true;
    }

    private static bool ShowRefusal(string reason)
    {
        Util.ShowFlyText(reason);
        return false;
    }

    private bool IsNear(SceneObject thing, float range = TapRange) =>
        selfPlayer is { } self && Vector3.Distance(thing.Transform.Position, self.Transform.Position) <= range;

    /// <summary>Runs an action at an object. If the player is too far away, they walk there first.</summary>
    private void WalkToAndRun(SceneObject thing, float range, Action action)
    {
        if (IsNear(thing, range)) action();
        else if (thing.GetBelow<Collider>() is { } collider) selfPlayer?.GoToTarget(collider, OnArrived);

        void OnArrived()
        {
            // The player may have stopped below the object, such as a treasure box high up in the air.
            if (IsNear(thing, range)) action();
        }
    }

    [Tap(Global.TAG_PLAYER)]
    private void OnClickPlayer(SceneObject thing)
    {
        if (thing.Get<OtherPlayer>() is not { } player) return;
        optPlayer = player;
        ShowPlayerInteractivePanel(player);
    }

    [Tap(Global.INTERACTIVE_ITEM_TREE), Tap(Global.TAG_TREE)]
    private void OnClickTree(SceneObject thing)
    {
        var treeId = thing.GetAbove<InteractiveTree>()?.treeID ?? 0;
        if (!interactiveTreeMap.TryGetValue(treeId, out var tree)
            || !CheckCanInteractiveTreeAndNotice(treeId)
            || tree.treeCollider is not { } collider)
            return;
        selfPlayer?.GoToTarget(collider, () =>
        {
            var now = TimeUtil.GetLocalTimeStampToMilliseconds();
            if (!CheckCanInteractiveTreeAndNotice(treeId)) return;
            if (treeId == lastShakenTree && now - DataManager.Instance.interactTreeTime < ShakeInterval) return;
            (lastShakenTree, DataManager.Instance.interactTreeTime) = (treeId, now);
            GameService.Instance.PlayerAction(treeId, 1);
        });
    }

    [Tap(Global.INTERACTIVE_ITEM_CONTAINER), Tap(Global.TAG_CONTAINER)]
    private void OnClickContainer(SceneObject thing)
    {
        var data = DataManager.Instance;
        if (data.activityState != ActivityState.Gaming || data.activityRole != ActivityRole.Player)
        {
            ShowRefusal("比赛中才可以操作收集筐");
            return;
        }
        if (data.appleNum == 0 && data.bugNum == 0)
        {
            ShowRefusal("需要苹果和虫子");
            return;
        }
        if (!containerMap.ContainsValue(thing) || thing.Get<Collider>() is not { } collider) return;
        selfPlayer?.GoToTarget(collider, () =>
        {
            if (data.activityState != ActivityState.Gaming) return;
            if (data.bugNum > 0) UIManager.Instance.OpenPopWindow(UIDef.UIAppleContestSendWorm);
            else if (data.appleNum > 0) GameService.Instance.SendPlayerGift(data.selfTeamID, Apple, 1);
        });
    }
}
