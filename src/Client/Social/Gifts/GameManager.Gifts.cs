using Kind = DefProto.Event.Types.EventType;

namespace Client;

public sealed partial class GameManager
{
    /// <summary>Some places in the world give one gift of their own.</summary>
    [Tap(Global.TAG_GiftFixedPos)]
    private void OnClickGiftFixedPos(SceneObject place)
    {
        if (!IsNear(place)) return;
        var scene = SceneMan.Instance.GetCurrentSceneType();
        if (scene == SceneType.StageScene && !DataManager.Instance.IsPlayerOnStage(DataManager.Instance.uid)) Refuse("上舞台后才能启动凤凰哦");
        else if (scene == SceneType.MainScene && !VoiceRoomManager.Instance.IsInVoiceMainRoom) Refuse("加入语音后才能给同伴送礼物哦");
        else UIManager.Instance.OpenPopWindow(UIDef.UISendFKGiftFixed, args: place);
    }

    [Happening(Kind.FennikGift)]
    private void OnFennikGift(DefProto.Event happening) => GiftManager.Instance?.OnFennikGiftEvent(happening);
}
