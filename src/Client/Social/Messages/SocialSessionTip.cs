/*
 * Opens beside a friend's row and turns each click into a request to the server or a move of the
 * player. SetSessionTipPos has to run first, because it stores the account and uid that the click
 * methods work with. Everything else about the person is looked up through Session at the moment
 * of the click, so the outcome follows their current state. Friends and people waiting outside get
 * different panels within the same object.
 */
using PlayerState = Client.SocialSessionDataManager.PlayerState;

namespace Client;

/// <summary>The menu for a friend in the list of conversations, for example to visit, invite or block them.</summary>
public sealed class SocialSessionTip : Component
{
    /// <summary>The distance from the top centre of the friend's row to the top centre of the menu, in units.</summary>
    private static readonly Vector2 BesideRow = new(20, -82);
    private static readonly Vector3 RideExit = new(48, 2.6f, -1);

    /// <summary>The visible part of the menu for friends. A click outside it closes the menu.</summary>
    public UIRect menu;
    public UIRect outside;

    private UISocialize main;
    private string account = "";
    private long uid;

    /// <summary>
    /// Looked up on each access, because UpdateAllSessionData replaces the stored objects. Null
    /// when the account is no longer in the list.
    /// </summary>
    private SocialSessionDataManager.SessionData? Session => SocialSessionDataManager.Instance.GetDataUid(account);

    public void SetSessionTipPos(UISocialize window, string account, Vector3 rowPosition)
    {
        this.main = window;
        this.account = account;
        // Stays 0 if the server hasn't sent the friend's details yet. Block then leaves out the
        // ban, which needs a uid.
        uid = Session?.PersonInfo?.Uid ?? 0;
        var isOutside = Session?.State == PlayerState.Outside;
        (menu.Object.IsActive, outside.Object.IsActive) = (!isOutside, isOutside);
        var shown = isOutside ? outside : menu;
        Object.IsActive = true;
        var frame = Object.Get<UIRect>()!;
        // The position and heights read below depend on the layout, so it has to be current once
        // the object is active.
        frame.UpdateLayoutNow();
        var local = frame.Transform.ToLocal(rowPosition);
        // Offsets refer to the menu's centre, so half its height is subtracted to place its top
        // edge. With a row at Y 100 and a menu 200 high, Y becomes 100 - 100 - 82 = -82.
        var place = new Vector2(local.X, local.Y - shown.Height / 2) + BesideRow;
        // Keep the whole menu inside the window, even for the last friend in the list.
        var lowest = (shown.Height - frame.Height) / 2;
        // A menu 200 high in a frame 800 high may move between -300 and 300. Math.Clamp requires
        // that the menu is no taller than the frame.
        shown.Offset = new Vector2(place.X, Math.Clamp(place.Y, lowest, -lowest));
    }

    public void OnClickHideThis() => Object.IsActive = false;

    public void OnClickFindPath()
    {
        // A friend in a scene whose PersonInfo is still null matches no case, so the menu closes
        // without a hint.
        switch (Session)
        {
            case { State: PlayerState.AppOnLine }: ShowHintAndTrack("目标玩家不在当前场景", "2"); break;
            case { State: PlayerState.OffLine }: ShowHintAndTrack("目标玩家不在线", "3"); break;
            case { State: PlayerState.VMOnLine, PersonInfo: { } friend }: GoToFriend(friend); break;
        }
        OnClickHideThis();
    }

    public void OnClickRename()
    {
        UIManager.Instance.ShowSubPopWindow(
            UIDef.UIRenamePanel, args: new UIRenamePanel.RenameData { Account = account, NoteName = Session?.PersonInfo?.Notes ?? "" },
            parent: main);
        OnClickHideThis();
    }

    public void OnClickInvite()
    {
        if (account.Length == 0) return;
        var sessions = SocialSessionDataManager.Instance;
        if (Session?.State == PlayerState.VMOnLine)
        {
            Util.ShowFlyText("该玩家已在星屿游苑中");
        }
        else if (!sessions.IsCanSendInvite(account))
        {
            Util.ShowFlyText("请勿短时间内重复邀请");
        }
        else
        {
            // The pause starts with the attempt, not with the server's reply, so a refused
            // invitation counts too.
            sessions.SetIniteDic(account);
            Invite();
        }
        OnClickHideThis();
    }

    public void OnClickBlock()
    {
        if (ImManager.IsBlocked(uid))
        {
            Util.ShowFlyText("已拉黑");
            return;
        }
        if (Session is { } session) ImManager.AskToBlock(session.Name, () => Block(account, uid));
        OnClickHideThis();
    }

    public void OnClickLetIn()
    {
        OnClickHideThis();
        // The callback runs later, when the menu may belong to someone else, so it uses this
        // captured person instead of Session.
        if (Session is not { State: PlayerState.Outside } person) return;
        GameService.Instance.BanPlayer(person.Outside, false, nameof(SocialSessionTip), () =>
        {
            DataManager.Instance.banList.Remove(person.Outside);
            Util.ShowFlyText($"{person.ShownName}可以进来了", 2);
            // The stored session still has the state Outside, so a new list is needed to show the
            // change.
            ImManager.Instance.FetchSessions();
        });
    }

    /// <summary>
    /// Blocks the account for messages and bans the uid from the park in two independent requests.
    /// The text on screen reports only the first.
    /// </summary>
    private static void Block(string account, long uid)
    {
        ImManager.Instance.AddToBlack(account, isBlocked => Util.ShowFlyText(isBlocked ? "已将对方拉黑" : "拉黑失败", 2));
        if (uid != 0) GameService.Instance.BanPlayer(uid, true, nameof(UIPlayerInfo));
    }

    /// <summary>
    /// Follows a friend who is present in this scene, switches to another scene of the same type,
    /// or leads the player to a fixed spot if the friend is on a ride. In other cases it only shows
    /// a hint.
    /// </summary>
    private void GoToFriend(DefProto.Social.Types.PersonInfo friend)
    {
        if (GameManager.Instance.GetPlayer(friend.Uid) is not null)
        {
            // If following can't start, the window stays open and nothing is tracked.
            if (!GameManager.Instance.FollowPlayer(friend.Uid)) return;
            Track("0");
            main.Close();
            return;
        }
        var scene = SceneMan.ServiceSceneTypeToSceneType(friend.SceneType);
        // Switching needs the same type but a different id. For example, a player in ParkScene 1
        // moves to a friend in ParkScene 2.
        if (scene == SceneMan.Instance.GetCurrentSceneType()
            && scene is SceneType.ParkScene or SceneType.MainScene or SceneType.StageScene
            && friend.SceneId != SceneMan.Instance.GetServiceSceneID(scene))
        {
            // There are several scenes of the same type if the park is crowded.
            GameManager.Instance.LeaveScene(() => GameManager.Instance.SwitchScene(scene, friend.SceneId, () =>
            {
                // The friend's scene may be full.
                if (SceneMan.Instance.GetServiceSceneID(scene) != friend.SceneId) Util.ShowFlyText("目标玩家不在当前场景");
            }));
            Track("0");
            main.Close();
            return;
        }
        // These two scene types count as rides. The player can be led to RideExit only from the
        // park scene, because the position is a point there.
        var isRiding = scene is SceneType.ParkourScene or SceneType.EliminateScene;
        if (!isRiding || SceneMan.Instance.GetCurrentSceneType() != SceneType.ParkScene)
        {
            ShowHintAndTrack("目标玩家不在当前场景", "1");
            return;
        }
        ShowHintAndTrack("目标玩家正在游玩设施", "0");
        GameManager.Instance.selfPlayer?.LeadTo(RideExit);
        main.Close();
    }

    private void Invite()
    {
        var scene = SceneMan.Instance.GetCurrentSceneType();
        // The invitation leads to the scene the player is in now.
        var place = new DefProto.Scene
        {
            SceneType = SceneMan.SceneTypeToServiceSceneType(scene) ?? "", Id = SceneMan.Instance.GetServiceSceneID(scene)
        };
        GameService.Instance.CSUserSceneInvite(
            DataManager.Instance.uid,
            Session?.PersonInfo?.Uid ?? 0,
            place,
            account,
            reply => Util.ShowFlyText(
                reply.IsOnline ? "已成功发送邀请"
                : reply.InviteeAccount == DataManager.Instance.CpAccount ? "您的CP当前并未在线"
                : "当前玩家并未在线"),
            (code, _) => RefusalTexts.ShowInviteeRefusal(code, "邀请失败"));
    }

    private void ShowHintAndTrack(string hint, string result)
    {
        Util.ShowFlyText(hint);
        Track(result);
    }

    /// <summary>
    /// The result is "0" when the player is taken towards the friend, "1" when the friend is in a
    /// scene that can't be reached from here, "2" when they are in no scene and "3" when they are
    /// offline. The second parameter is "0" for the player's CP and "1" for other friends.
    /// </summary>
    private void Track(string result) => TrackPointManager.TrackPoint(
        TrackPointManager.EVENT_UI_CLICK, ("ui_name", "social_follow"), ("param1", result),
        ("param2", account == DataManager.Instance.CpAccount ? "0" : "1"));
}
