using DefProto;

namespace Client;

/// <summary>Appears when opponents for a ranked match have been found. Spinning icons reveal which game will be played.</summary>
public sealed class UIRankMatchSuccess : UIPopWindow<SCHouseGameUpdate>
{
    public Text _timeTxt;
    public UIRankPlayerItem[] _uiRankPlayerLeftArray = [];
    public ScrollToShowMatchedGameIcon _scrollToShowMatchedGame;

    /// <summary>Shows the name of the chosen game when the icons have stopped.</summary>
    public Text drawnTxt;

    private long _startGameTime;

    protected override void OnOpened(SCHouseGameUpdate? arg)
    {
        if (arg is not { GameData.QualifyingParam: { } param } data) return;
        if (data.Players.Count >= 2)
            foreach (var (view, player) in _uiRankPlayerLeftArray.Zip(data.Players))
                view.SetData(player.User.PhotoUrl, player.User.Nickname, param.Dan);
        _startGameTime = param.QualifyingEnterTimestamp;
        _scrollToShowMatchedGame.EndAnimationAction =
            () => drawnTxt.Value = $"这一局玩{SubGameManager.GetGameName((SubGameType)param.QualifyingGameType)}！";
        _scrollToShowMatchedGame.ScrollToTargetGame((long)param.QualifyingGameType);
    }

    protected override void OnFrame()
    {
        if (_startGameTime == 0) return;
        var remaining = _startGameTime - TimeUtil.GetServerTimeStampToMilliseconds_FromCache();
        if (remaining >= 1000)
        {
            _timeTxt.Value = $"{remaining / 1000}s后自动进入比赛";
            return;
        }
        _startGameTime = 0;
        Close();
    }
}
