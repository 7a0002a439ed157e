using DefProto;
using Place = DefProto.SCHouseGuestAnswer.Types.Place;

namespace Client;

/// <summary>Asks the player whether they want to join a friend in the lobby of a mini-game.</summary>
public static class LobbyInvitationPopup
{
    public static void AskNext()
    {
        if (DataManager.Instance.LobbyInvitee is not { } call) return;
        DataManager.Instance.TakeCall(call);
        Show(call);
    }

    public static void Show(SCUserSceneInvite call)
    {
        var game = (SubGameType)call.Scene.Id;
        SoundManager.Instance.Play("invitation");
        Ask(call, $"{call.InviterName}邀请您前往{SubGameManager.NameOf(game)}", "立即前往", "稍等一下", watches: false);
    }

    /// <param name="watches">Whether the player would come as a spectator.</param>
    private static void Ask(SCUserSceneInvite call, string question, string yes, string no, bool watches)
    {
        Ask(
            call, question, yes, no,
            () => GameService.Instance.AnswerHouseInvitation(call.InviterUid, true, place => Follow(call, place), watches),
            () => Decline(isFinal: watches), () => Decline(isFinal: true), () => call.IsOver, () => DataManager.Instance.PutBack(call));

        // Unless the refusal is final, the player can still accept the invitation later.
        void Decline(bool isFinal) => GameService.Instance.AnswerHouseInvitation(call.InviterUid, false, watches: isFinal);
    }

    /// <summary>Takes the player to the inviter's lobby. If there is no seat, offers to watch the game or to open another lobby.</summary>
    private static void Follow(SCUserSceneInvite call, Place place)
    {
        var game = (SubGameType)call.Scene.Id;
        if (place == Place.Free) GoTo(game);
        else if (place != Place.WithYou)
        {
            var told = call.InviterName + place switch
            {
                Place.Full or Place.Watch => "那里已经坐满了，",
                Place.Playing or Place.WatchRound => "那里已经开始了，",
                _ => "已经不在那里了，",
            };
            if (place is Place.Watch or Place.WatchRound) Ask(call, told + "要去观战吗？", "去观战", "留在这里", watches: true);
            else Ask(call, told + "要另开一局吗？", "另开一局", "留在这里", () => GoTo(game));
        }
    }

    /// <summary>Takes the player to the lobby of a game, unless they are needed in a contest that has begun meanwhile.</summary>
    private static void GoTo(SubGameType game)
    {
        if (GameManager.IsNeeded) ActivityManager.Instance.KeepHere();
        else SubGameNavigation.GoTo(game);
    }

    /// <summary>
    /// Shows a question with two buttons. It disappears when the player's own game begins, or when the inviter comes to the player's lobby.
    /// </summary>
    private static void Ask(
        SCUserSceneInvite call, string question, string yes, string no, Action onYes, Action? onNo = null, Action? onClosed = null,
        Func<bool>? isOver = null, Action? onCleared = null)
    {
        var box = UIManager.Instance.ShowSecondaryConfirm(
            "", question, [new() { BtnTxtInfo = yes, OnBtnClickAction = onYes }, new() { BtnTxtInfo = no, OnBtnClickAction = onNo }],
            UIMsgSecondaryConfirm.ShowBtnEnum.BlueBlue, onClosed);
        AutoClose.When(box, () => isOver?.Invoke() == true
            || FormTeamDataManager.Instance is { IsSearching: true } or { IsInGame: true }
            || FormTeamDataManager.Instance.GetPlayerDataByUid(call.InviterUid) is not null, onCleared);
    }
}
