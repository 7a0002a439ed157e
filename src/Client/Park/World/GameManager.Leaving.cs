using DefProto;

namespace Client;

/// <summary>Handles invitations to other scenes, lost connections, and leaving the park.</summary>
public sealed partial class GameManager
{
    private bool hasClearMin;

    /// <summary>Whether the player is taking part in a contest, and can't leave until it is over.</summary>
    internal static bool IsNeededInContest => DataManager.Instance is var data && data.activityRole != ActivityRole.None
        && data.activityState is ActivityState.Start or ActivityState.Gaming or ActivityState.Result or ActivityState.Show;

    private static bool IsInFormingTeam => DataManager.Instance is { activityState: ActivityState.Ready, selfTeamID: >= 1 };

    /// <summary>Shows the first waiting invitation to another scene, if there is one.</summary>
    public void CheckSceneInvitee()
    {
        if (DataManager.Instance.SceneInvitee is { } invite) Show(invite);
    }

    /// <summary>Asks for confirmation, and then quits the game.</summary>
    public void ConfirmAndQuit() => LeavePark(Quit, "确认离开？");

    /// <summary>Leaves the park, unless the player is busy. An owner with guests is always asked first.</summary>
    /// <param name="question">What to ask if there are no guests, or null to leave without a question.</param>
    public void LeavePark(Action leave, string? question = null)
    {
        if (!CloseParkQuestion.HasGuests) LeaveScene(leave, question);
        else if (CheckCanLeave()) CloseParkQuestion.TryAskOwner(() => LeaveScene(leave));
    }

    /// <summary>
    /// Takes the player out of the scene, unless they are busy. If they would lose their place in a team, they are asked first.
    /// </summary>
    internal void LeaveScene(Action leave, string? question = null)
    {
        if (!CheckCanLeave()) return;
        if (IsInFormingTeam) question = "现在离开将退出队伍，是否离开？";
        if (question is null) leave();
        else UIManager.Instance.ShowMsgBox(question, "离开|取消", button =>
        {
            if (button is not 0 || !CheckCanLeave()) return;
            if (IsInFormingTeam) GameService.Instance.TeamExit(leave);
            else leave();
        });
    }

    /// <summary>Returns whether the player can leave. If not, tells them why.</summary>
    private bool CheckCanLeave()
    {
        if (HasTask) ShowRefusal("当前无法进行该操作");
        else if (IsNeededInContest) ActivityManager.Instance.ShowWhyPlayerMustStay();
        else return true;
        return false;
    }

    public void OnDisconnected(bool canRetry) => ParkConnection.AskAfterDisconnect(canRetry, Quit, () => App.QuitToGameEntry());

    public override void OnClear()
    {
        if (!VoiceRoomManager.CheckNull()) VoiceRoomManager.Instance.Clear();
        EventDispatcher.Clear();
        if (!GameService.CheckNull()) GameService.Instance.RemoveListenerOnDisconnected(OnDisconnected);
        ImManager.Clear();
        if (!FrameRoutineMgr.CheckNull()) FrameRoutineMgr.Instance.Clear();
        ClearScene();
        // The calls below don't clear GlobalLogException.
        GlobalLogException.Clear();
        AutoStatic<IOnClear>.ClearAll(keepHandleBySelf: true);
        AutoStatic<IClearable>.ClearAll(keepHandleBySelf: true);
    }

    public void ClearMin()
    {
        if (hasClearMin) return;
        hasClearMin = destroyed = true;
        if (!VoiceRoomManager.CheckNull()) VoiceRoomManager.Instance.Clear();
        ImManager.Clear();
    }

    public override void Clear()
    {
        destroyed = true;
        if (inited) base.Clear();
    }

    protected override void OnFrame()
    {
        if (destroyed) return;
        BlindBoxDataManager.Instance.Update();
        // Friends' invitations come first. Otherwise, guests could keep them waiting with one question after the other.
        CheckSceneInvitee(isFromFriend: true);
        AskNextQuestion();
        CheckSceneInvitee(isFromFriend: false);
    }

    private void CheckSceneInvitee(bool isFromFriend)
    {
        if (HasStoppedInput && !StopSceneInvitee
            && DataManager.Instance.SceneInvitee is { } invite
            && SocialSessionDataManager.Instance.IsFriend(invite.InviterUid) == isFromFriend)
            CheckSceneInvitee();
    }

    protected override void OnDestroy()
    {
        destroyed = true;
        World.Surface.Changed -= InitScreenInfo;
        World.ComponentDestroyed -= EndTask;
        base.OnDestroy();
    }

    private void Show(SCUserSceneInvite invite)
    {
        DataManager.Instance.RemovePendingInvitation(invite);
        if (invite.Scene?.SceneType == "house")
        {
            LobbyInvitationPopup.Show(invite);
            return;
        }
        var kind = SceneMan.ServiceSceneTypeToSceneType(invite.Scene?.SceneType);
        // Parks of earlier versions also send invitations to other scenes, which players can't enter.
        if (kind is not (SceneType.ParkScene or SceneType.MainScene or SceneType.StageScene or SceneType.PetHomeScene)) return;
        // The player may have reached the inviter's scene while the invitation was waiting.
        if (kind == SceneMan.Instance.GetCurrentSceneType() && invite.Scene?.Id == SceneMan.Instance.GetServiceSceneID(kind)) return;
        if (IsInviterHere()) return;
        SoundManager.Instance.Play("invitation");
        AutoClose.When(
            UIManager.Instance.ShowSecondaryConfirm(
                "", $"{invite.InviterName}邀请您前往{SceneMan.SceneTypeToUName(kind)}",
                [
                    new() { BtnTxtInfo = "立即前往", OnBtnClickAction = () => GoToInviter(kind, invite.Scene?.Id ?? 0) },
                    new() { BtnTxtInfo = "稍等一下" },
                ],
                UIMsgSecondaryConfirm.ShowBtnEnum.BlueBlue),
            () => invite.IsOver || IsInviterHere(), () => DataManager.Instance.RestorePendingInvitation(invite));

        bool IsInviterHere() => GetPlayer(invite.InviterUid) is not null;
    }

    /// <summary>Takes the player to the inviter.</summary>
    /// <param name="sceneUid">The uid of the inviter's scene, because there may be several of the same type.</param>
    private void GoToInviter(SceneType kind, long sceneUid)
    {
        if (kind == SceneType.PetHomeScene && PetDataManager.Instance.IsPartnerWalkingDog)
            Util.ShowFlyText($"{PetDataManager.Instance.DogName}正在与{DataManager.Instance.CPName}散步！");
        else
            SwitchScene(kind, sceneUid, FollowToContest);

        // If the stage has closed in the meantime, go to the woods instead.
        void FollowToContest()
        {
            if (kind == SceneType.StageScene && ActivityManager.Instance.Gathering is var gathering && gathering != kind)
                SwitchScene(gathering, 0, null);
        }
    }
}
