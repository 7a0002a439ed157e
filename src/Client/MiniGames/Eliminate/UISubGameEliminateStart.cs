/*
 * Presents the players' cards before a match-three game and announces the order of turns while a
 * pointer rotates between them. OnOpened builds the cards and, after a delay, starts ShowEffect,
 * which highlights one card at a time and sets the angle at which RotatePointer stops the pointer.
 * The window closes when the server clock reaches the start time or when an update shows that the
 * introduction no longer applies.
 */
using System.Collections;
using DefProto;
using State = DefProto.MatchThree.Types.State;

namespace Client;

/// <summary>Introduces the players of both teams before a match-three game, and shows the order of their turns.</summary>
public sealed class UISubGameEliminateStart : UIPopWindow
{
    private const int FirstTurnDelay = 1000;
    private const float LabelY = -45;

    /// <summary>Distance in degrees within which the rotating pointer snaps to a player's card.</summary>
    private const float SnapAngle = 40;

    /// <summary>Directions of the players' cards around the pointer in a game between two players, in degrees.</summary>
    private static readonly float[] anglesOfTwo = [90, 270];
    /// <summary>
    /// Indexed by the card's position in _PlayerList, so the order must match the order in which
    /// ShowPlayerCards adds the cards.
    /// </summary>
    private static readonly float[] anglesOfFour = [45, 315, 135, 225];

    public UISubGameEliminateStartPlayer _StartPlayer;
    public UIRect _VSTrans;
    public SceneObject _EffectObj;
    public SceneObject _middleTrans;

    /// <summary>Rotation speed of the pointer, in degrees per second.</summary>
    public float _rotateSpeed = 10;

    private readonly List<UISubGameEliminateStartPlayer> _PlayerList = [];
    private List<long> _PlayerIdList = [];
    /// <summary>
    /// Server time in milliseconds. It stays 0 if there is no game state on opening, and then the
    /// first OnFrame closes the window.
    /// </summary>
    private long _StartTime;
    private bool _isRotate = true;
    /// <summary>
    /// Null until the first card is highlighted; until then the pointer rotates without a target.
    /// </summary>
    private float? _desAngleZ;
    private float _hideTime;

    private static SCMatchThreeInfoPush? Info => SubGameManager.Instance.GetCurrentSubGame<SubGameEliminate>()?.SCMatchThreeInfoData;

    private static long Now => TimeUtil.GetServerTimeStampToMilliseconds();

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        _StartPlayer.Object.IsActive = false;
        EventDispatcher.Instance.AddListener(EventType.OnSCMatchThreeInfoUpdate, OnSCMatchThreeInfoUpdate);
        if (Info is { } info) ShowPlayerCards(info);
        SetVSPos(LabelY);
        _EffectObj.IsActive = false;
        this.RunAfter(FirstTurnDelay, () =>
        {
            // The window may have been closed or hidden during the delay.
            if (!Object.IsActiveInTree) return;
            // Seconds shared by all highlights, which leaves one more delay free before the start.
            // If the game starts 4000 ms after opening, 3000 ms remain here, and 3000 - 1000 gives
            // 2 seconds.
            _hideTime = (_StartTime - Now - FirstTurnDelay) * 0.001f;
            StartRoutine(ShowEffect());
        });
    }

    public override void OnClosed()
    {
        base.OnClosed();
        SubGameEliminate.PlaySound("Prompt");
    }

    public void SetVSPos(float labelY) => _VSTrans.Offset = new Vector2(0, labelY);

    protected override void OnFrame()
    {
        if (_StartTime - Now < 1) Close();
        if (_isRotate) RotatePointer();
    }

    private void OnSCMatchThreeInfoUpdate()
    {
        // Close the window as soon as the game starts, or if it has been cancelled.
        if (Info is { } info && (info.State != State.SRunning || info.StartTime < Now)) Close();
    }

    private void ShowPlayerCards(SCMatchThreeInfoPush info)
    {
        // Sorted by turn, unlike _PlayerList, which is sorted by place on the screen. ShowEffect
        // matches the two by uid.
        _PlayerIdList = [.. info.Players.Values.OrderBy(player => player.Order).Select(player => player.Uid)];
        var (own, others) = UISubGameEliminate.GetOwnAndOpposingTeam(info);
        var rows = info.Players.Count == 4 ? 2 : 1;
        for (var row = 0; row < rows; row++)
        {
            // Alternates between the teams, so four cards become own, other, own, other. The angle
            // tables rely on this order.
            foreach (var side in new[] { own, others })
            {
                if (row >= side.Count) continue;
                var card = _StartPlayer.Object.CopyTo(_StartPlayer.Object.Parent).Get<UISubGameEliminateStartPlayer>()!;
                card.Object.IsActive = true;
                card.SetData(side[row]);
                _PlayerList.Add(card);
            }
        }
        _StartTime = info.StartTime;
    }

    /// <summary>Highlights the players one by one, in the order of their turns.</summary>
    private IEnumerator ShowEffect()
    {
        for (var i = 0; i < _PlayerIdList.Count; i++)
        {
            // Visits all cards on each pass, because this also switches off the highlight of the
            // previous player.
            for (var slot = 0; slot < _PlayerList.Count; slot++)
            {
                var card = _PlayerList[slot];
                var isNext = card.PlayerId == _PlayerIdList[i];
                card.SetEffectObjState(isNext);
                if (!isNext) continue;
                card.SetOrderTxt(i + 1);
                // With any other number of cards there is no known direction, so the target stays
                // as it was.
                _desAngleZ = _PlayerList.Count switch { 2 => anglesOfTwo[slot], 4 => anglesOfFour[slot], _ => _desAngleZ };
            }
            // With 2 seconds and four cards, each highlight lasts half a second. The lower bound
            // of 1 avoids a division by zero when there are no cards.
            yield return Wait.Seconds(_hideTime / Math.Max(_PlayerList.Count, 1));
        }
        foreach (var card in _PlayerList) card.SetEffectObjState(false);
    }

    private void RotatePointer()
    {
        var pointer = _middleTrans.Transform;
        pointer.LocalRotation *= Angle.ToRotation(0, 0, -World.Time.Delta * _rotateSpeed);
        // A plain difference without wrap-around, so both angles must use the same range. A target
        // of 45 is reached between 5 and 85 degrees.
        if (_desAngleZ is not { } target || MathF.Abs(Angle.ToAngles(pointer.LocalRotation).Z - target) >= SnapAngle) return;
        pointer.LocalRotation = Angle.ToRotation(0, 0, target);
        _isRotate = false;
    }
}
