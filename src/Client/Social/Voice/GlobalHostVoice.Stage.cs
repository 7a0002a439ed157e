using FamilyRoom = Client.VoiceRoomManager.VoiceRoomType;

namespace Client;

/// <summary>Lets everyone near the stage hear the players who perform on it.</summary>
public sealed partial class GlobalHostVoice
{
    private const string SwitchOn = "UI/Common/Textures/img_icon_stage_on";
    private const string SwitchOff = "UI/Common/Textures/img_icon_stage_off";

    public SceneObject stageVocieSwitchObj;
    public Image stageVocieImage;

    private readonly Dictionary<long, StageVoicePlayer> stagePlayers = [];

    public void OnClickSwitchStageVoice() => SetStageMicrophone(!Rooms.IsSubMicOn);

    private void SetStageMicrophone(bool isOn)
    {
        Rooms.SubMicOn(isOn);
        RtcManager.Instance.VerifyMicrophone(() =>
        {
            Rooms.SubMicOn(false);
            if (IsAlive) ShowStageMicrophoneState(false);
        });
        ShowStageMicrophoneState(isOn);
    }

    private void ShowStageMicrophoneState(bool isOn) => Util.LoadAndSetImageSprite(stageVocieImage, isOn ? SwitchOn : SwitchOff);

    private void EnterStageScene()
    {
        stageVocieSwitchObj.IsActive = hostHeadObj.IsActive = globalVoiceNoticeObj.IsActive = false;
        Rooms.SubMicOn(false);
        ShowStageMicrophoneState(false);
        if (Rooms.CurrentVoiceSubRoomId == Data.familyChannelId) return;
        if (Rooms.IsInVoiceSubRoom) Rooms.ExitSubVoiceRoom(null);
        Rooms.JoinSubVoiceRoom(Data.familyChannelId, FamilyRoom.StageRoom, null);
        SetSubRoomListeners(true);
        OnPerformersChanged(Data.stagePlayers, []);
    }

    /// <summary>Stops sending and receiving the stage's sound when the player leaves the scene.</summary>
    private void ExitStageScene()
    {
        foreach (var uid in stagePlayers.Keys.ToArray()) RemovePerformer(uid);
        stageVocieSwitchObj.IsActive = false;
        Data.stagePlayers = [];
        SetSubRoomListeners(false);
        Rooms.SubMicOn(false);
        Rooms.ExitSubVoiceRoom(null);
    }

    private void OnPlayerSteppedOnStage()
    {
        if (Here != SceneType.StageScene) return;
        stageVocieSwitchObj.IsActive = true;
        // Keep the microphone off for players whom the server puts on the stage without their own request.
        var wantsToBeHeard = GameService.Instance.EnterBySelf;
        GameService.Instance.EnterBySelf = false;
        if (wantsToBeHeard) SetStageMicrophone(true);
        AddPerformer(Data.uid, wantsToBeHeard);
    }

    private void OnPlayerLeftStage()
    {
        Rooms.SubMicOn(false);
        stageVocieSwitchObj.IsActive = false;
    }

    private void OnPerformersChanged(List<long> currentUids, List<long> previousUids)
    {
        if (Here != SceneType.StageScene) return;
        foreach (var uid in stagePlayers.Keys.Except(currentUids).ToArray()) RemovePerformer(uid);
        foreach (var uid in currentUids) AddPerformer(uid, false);
    }

    private void AddPerformer(long uid, bool isMicrophoneOn)
    {
        if (stagePlayers.ContainsKey(uid)) return;
        var player = stagePlayers[uid] = StageVoicePlayer.CreateItem(uid);
        // There is no event for performers who turned on their microphone earlier, before they last left the stage.
        player.PlayerAudioAvailable(isMicrophoneOn || Rooms.HasSubMicrophoneOn(uid));
    }

    private void RemovePerformer(long uid)
    {
        if (!stagePlayers.Remove(uid, out var player)) return;
        // Hide the icon now instead of when the object is destroyed, because the performer may return in the same frame.
        player.PlayerAudioAvailable(false);
        Util.DestroySceneObject(player);
    }
}
