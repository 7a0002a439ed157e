using State = DefProto.MatchThree.Types.State;

namespace Client;

/// <summary>Shows whose turn it is in the match-three game, and which move of the turn comes next.</summary>
public sealed partial class UISubGameEliminate
{
    private const int StepsOfTurn = 2;
    private const float BannerTime = 1;
    private const float StartBannerTime = 2;

    public Text _TitleTxt;

    /// <summary>Banner for the player's own turn. It disappears by itself.</summary>
    public SubGameEliminateReward _selfPlayerCurrentObj;
    public SceneObject _otherTeamPlayerCurrentObj;
    public SubGameEliminateMainStep[] _stepArray = [];
    public SceneObject _secondStepObj;

    /// <summary>Shown when a player has earned an extra move.</summary>
    public SceneObject _RewardObj;

    private long _currentPlayerId;
    private int _stepIndex = -1;
    private long lastMoverUid;

    public void SetTitleTxt(string title) => _TitleTxt.Value = title;

    public void SetSecondStepObjState(bool isShow) => _secondStepObj.IsActive = isShow;

    public void SetOhterTeamPlayerCurrentObjState(bool isShow) => _otherTeamPlayerCurrentObj.IsActive = isShow;

    public void SetSelfPlayerCurrentObjState(bool isShow, float secondsToShow)
    {
        _selfPlayerCurrentObj.ShowTime = secondsToShow;
        _selfPlayerCurrentObj.Object.IsActive = isShow;
    }

    public void SetRewardObjState(bool isShow) => _RewardObj.IsActive = isShow;

    /// <summary>Shows whose turn it is when the turn changes or the game starts.</summary>
    /// <param name="isGameStart">Whether the game is only just starting.</param>
    public void SetShowCurrentPlayerState(bool isGameStart)
    {
        if (Game is not { } game || Info is not { } info || info.State == State.SSettle) return;
        var current = info.CurrentPlayerUid;
        var isNew = current != _currentPlayerId;
        if (isNew && info.StartTime < Now) SubGameEliminate.PlaySound("Prompt");
        if (isNew || isGameStart) ShowTurnBanner(game, current, isGameStart);
        _currentPlayerId = current;
    }

    /// <summary>Highlights one move of the current turn.</summary>
    /// <param name="moveIndex">Index of the move, starting at 0.</param>
    public void SetCurrentStep(int moveIndex)
    {
        if (moveIndex == 1 && moveIndex != _stepIndex) SetSecondStepObjState(true);
        // A player whose move index hasn't changed has earned an extra move.
        var mover = Info?.CurrentPlayerUid ?? 0;
        if (moveIndex == _stepIndex && mover == lastMoverUid && Info?.State == State.SRunning)
        {
            SetRewardObjState(true);
            SubGameEliminate.PlaySound("notification_01");
        }
        (_stepIndex, lastMoverUid) = (moveIndex, mover);
        for (var i = 0; i < _stepArray.Length; i++) _stepArray[i].ShowCurrentStep(i == moveIndex);
    }

    private void HideTemporaryElements()
    {
        _harmEffectTemplate.Object.IsActive = _leftBloodTip.Object.IsActive = _rightBloodTip.Object.IsActive = false;
        _subGameEliminateMask.Object.IsActive = _combo.Object.IsActive = _Hand.Object.IsActive = false;
        SetRewardObjState(false);
        SetSelfPlayerCurrentObjState(false, BannerTime);
        SetOhterTeamPlayerCurrentObjState(false);
        SetSecondStepObjState(false);
        SetTimeObjState(false);
    }

    private void ShowTurnBanner(SubGameEliminate game, long currentPlayerUid, bool isGameStart)
    {
        if (currentPlayerUid == OwnUid)
        {
            SetTitleTxt("你的回合");
            SetSelfPlayerCurrentObjState(true, isGameStart ? StartBannerTime : BannerTime);
        }
        else if (game.IsSelfTeam(currentPlayerUid))
        {
            SetTitleTxt("队友回合");
        }
        else if (!game.IsSpectator())
        {
            SetTitleTxt("敌方回合");
            SetOhterTeamPlayerCurrentObjState(true);
        }
    }

    private void OnSCMatchThreeTurnUpdate()
    {
        if (Game?.IsSpectator() == true) SetTitleTxt("观战中");
        else SetShowCurrentPlayerState(isGameStart: false);
    }
}
