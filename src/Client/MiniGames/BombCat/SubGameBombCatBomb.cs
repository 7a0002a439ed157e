/*
 * Lets the player defuse a drawn bomb before the time runs out. OnOpened looks for a defuse card
 * in the hand, OnFrame shows the countdown, and a click sends the card to the server. The game
 * object that opened the window reports a loss through SetExplosionObjState, after which the
 * window closes itself.
 */
using Google.Protobuf.Collections;
using Card = DefProto.BombCat.Types.Card;
using CardType = DefProto.BombCat.Types.CardType;

namespace Client;

/// <summary>The window that appears when a player has drawn a bomb. It has a button to defuse the bomb.</summary>
public sealed class SubGameBombCatBomb : UIPopWindow<MapField<long, Card>>
{
    private const double ClickInterval = 1;
    private const int ExplosionTime = 1000;

    public SceneObject _DefaultObj;
    public SceneObject _DismantleObj;
    public SceneObject _ExplosionObj;
    public Button button;
    public Text time;

    /// <summary>
    /// Id of the defuse card that a click will play, or -1 if the hand has none. The button is
    /// disabled then.
    /// </summary>
    private long _CardId = -1;
    /// <summary>
    /// Starting one interval in the past keeps the click limit from blocking the first click.
    /// </summary>
    private double _RecordStartTime = -ClickInterval;

    protected override void OnOpened(MapField<long, Card>? arg)
    {
        if (arg?.Values.FirstOrDefault(card => card.Type == CardType.CtDefuse) is { } defuse) _CardId = defuse.Id;
        button.IsInteractable = _CardId != -1;
        _DefaultObj.IsActive = true;
        _DismantleObj.IsActive = _ExplosionObj.IsActive = false;
    }

    protected override void OnFrame()
    {
        var end = SubGameManager.Instance.GetCurrentSubGame<SubGameBombCat>()?.BombCatInfoData?.OperationEndTime ?? 0;
        // Adding 999 before the division rounds up to whole seconds: 2001 ms left shows 3, and 1
        // ms left shows 1. A time that has passed, or a missing end time, shows 0.
        time.Value = Math.Max((end - TimeUtil.GetServerTimeStampToMilliseconds_FromCache() + 999) / 1000, 0).ToString();
    }

    public void OnClickDismantleBomb()
    {
        if (_CardId == -1 || World.Time.Now - _RecordStartTime <= ClickInterval) return;
        _RecordStartTime = World.Time.Now;
        GameService.Instance.CSBombCatPlay(_CardId, 0, _ =>
        {
            // The reply may come after the window has closed, so don't touch its objects then.
            if (!IsAlive) return;
            _DefaultObj.IsActive = button.Object.IsActive = false;
            _DismantleObj.IsActive = true;
        }, (_, _) => SubGameBombCat.ShowCardRefusedMessage(CardType.CtDefuse));
    }

    public void SetExplosionObjState(bool isShow)
    {
        // Later messages can report the same loss again. Without this check the sound and the
        // closing timer would start once more.
        if (!isShow || _ExplosionObj.IsActive) return;
        _ExplosionObj.IsActive = true;
        _DefaultObj.IsActive = _DismantleObj.IsActive = button.Object.IsActive = false;
        SoundManager.Instance.PlayEffectMusic("Assets/Art_MiniGame/Content/BombCat/Sound/explosion_rocket.wav");
        this.RunAfter(ExplosionTime, () => Close());
    }
}
