using Kind = DefProto.Event.Types.EventType;

namespace Client;

public sealed partial class GameManager
{
    /// <summary>So long whoever has given something can look at it before anybody asks them anything.</summary>
    private const double GiftTime = 5;

    private double lastGift = -GiftTime;

    private bool IsGiving => World.Time.RealNow - lastGift < GiftTime;

    /// <summary>The player has given something. What has waited behind the gift window would cover it.</summary>
    internal void LookAtGift() => lastGift = World.Time.RealNow;

    /// <summary>Some places in the world give one gift of their own.</summary>
    [Tap(Global.TAG_GiftFixedPos)]
    private void OnClickGiftFixedPos(SceneObject place)
    {
        if (MayGiveHere())
            DoNear(place, TapRange, () =>
            {
                if (MayGiveHere()) UIManager.Instance.OpenPopWindow(UIDef.UISendFKGiftFixed, args: place);
            });
    }

    private static bool MayGiveHere()
    {
        var scene = SceneMan.Instance.GetCurrentSceneType();
        if (scene == SceneType.StageScene && !DataManager.Instance.IsPlayerOnStage(DataManager.Instance.uid)) return Refuse("上舞台后才能启动凤凰哦");
        return scene != SceneType.MainScene || VoiceRoomManager.Instance.IsInVoiceMainRoom || Refuse("加入语音后才能给同伴送礼物哦");
    }

    [SceneEvent(Kind.FennikGift)]
    private void OnFennikGift(DefProto.Event happening) => GiftManager.Instance?.OnFennikGiftEvent(happening);
}
