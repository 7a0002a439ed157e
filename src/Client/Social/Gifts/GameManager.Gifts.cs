using Kind = DefProto.Event.Types.EventType;

namespace Client;

public sealed partial class GameManager
{
    /// <summary>How long invitations and other questions wait after the player has given a gift, in seconds.</summary>
    private const double GiftViewTime = 5;

    private double lastGiftTime = -GiftViewTime;

    private bool HasJustGivenGift => World.Time.RealNow - lastGiftTime < GiftViewTime;

    /// <summary>
    /// Delays invitations and other questions for a few seconds, so that they don't cover the effect of the player's gift.
    /// </summary>
    internal void DelayQuestionsAfterGift() => lastGiftTime = World.Time.RealNow;

    /// <summary>Opens the window for buying a gift at a place such as the phoenix statue.</summary>
    [Tap(Global.TAG_GiftFixedPos)]
    private void OnClickGiftFixedPos(SceneObject place)
    {
        if (CanGiveGiftHere())
            WalkToAndRun(place, TapRange, () =>
            {
                if (CanGiveGiftHere()) UIManager.Instance.OpenPopWindow(UIDef.UISendFKGiftFixed, args: place);
            });
    }

    private static bool CanGiveGiftHere()
    {
        var scene = SceneMan.Instance.GetCurrentSceneType();
        if (scene == SceneType.StageScene && !DataManager.Instance.IsPlayerOnStage(DataManager.Instance.uid))
            return ShowRefusal("上舞台后才能启动凤凰哦");
        return scene != SceneType.MainScene || VoiceRoomManager.Instance.IsInVoiceMainRoom || ShowRefusal("加入语音后才能给同伴送礼物哦");
    }

    [SceneEvent(Kind.FennikGift)]
    private void OnGiftGiven(DefProto.Event sceneEvent) => GiftManager.Instance?.OnFennikGiftEvent(sceneEvent);
}
