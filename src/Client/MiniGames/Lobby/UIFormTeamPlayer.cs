using DefProto;

namespace Client;

/// <summary>A seat in a lobby, and the player who has it.</summary>
public class UIFormTeamPlayer : Component
{
    private const float ClickTime = 1;

    /// <summary>
    /// Clicks are ignored for this many seconds after a player has left the seat, because they were probably meant for that player.
    /// </summary>
    private const double IgnoredClickTime = 0.4;

    public Text? m_NameTxt;
    public Image? m_PlayerImage;
    public SceneObject? m_KickObj;
    public SceneObject? m_FlagObj;
    public SceneObject? m_PrepareObj;
    public SceneObject? m_VoiceObj;
    public Sprite? m_DefaultSprite;

    /// <summary>Visible while the seat is free.</summary>
    public SceneObject? m_EmptyObj;

    /// <summary>The button for taking this seat. Players can also take a resident's seat.</summary>
    public SceneObject? takeButton;

    /// <summary>The button on another player's picture. It opens a private message, or sends a friend request.</summary>
    public SceneObject? meet;

    private double m_CurrentTime;
    private int m_SlotId;
    private double leftAt = double.NegativeInfinity;

    [NotASetting]
    public HouseGamePlayer? player { get; private set; }

    /// <summary>Whether a click on this seat was probably meant for the player who has just left it.</summary>
    private bool IsClickForPreviousPlayer => World.Time.RealNow < leftAt + IgnoredClickTime;

    public virtual void SetData(HouseGamePlayer? player, int slotId)
    {
        if (this.player is { IsAi: 0, User: var last } && last?.Uid != player?.User?.Uid) leftAt = World.Time.RealNow;
        this.player = player;
        m_SlotId = slotId;
        SetVoiceObjState(false);
        m_EmptyObj?.IsActive = player is null;
        takeButton?.IsActive = player is null or { IsAi: 1 };
        meet?.IsActive = player is { IsAi: 0 } && player.User?.Uid != DataManager.Instance.uid;
        if (player is null)
        {
            ResetState();
            return;
        }
        var user = player.User ?? new HouseGameUser();
        SetVoiceObjState(SubGameVoice.IsPlayerMicrophoneOn(user.Uid));
        SetNameTxt(user.Nickname);
        FormTeamDataManager.Instance.ShowHeadPic(m_PlayerImage, user.PhotoUrl, m_DefaultSprite);
        SetPlayerObjState(true);
        SetPrepareObjState(player.IsReady);
        SetFlagObjState(player.IsMaster);
        SetKickObjState(FormTeamDataManager.Instance.SelfIsMaster && user.Account != HostAppInfo.Instance.account);
    }

    public void OnClickAddPlayer()
    {
        if (IsClickForPreviousPlayer || World.Time.Now - m_CurrentTime <= ClickTime) return;
        m_CurrentTime = World.Time.Now;
        UIFormTeam.RequestSeat(m_SlotId);
    }

    public void OnClickMeet()
    {
        if (!IsClickForPreviousPlayer) ImManager.Instance.Meet(player!.User.Uid);
    }

    public void OnClickKick()
    {
        if (!IsClickForPreviousPlayer) GameService.Instance.OnCSHouseGameKick(m_SlotId, player!.User.Uid);
    }

    public void ResetState()
    {
        SetNameTxt("");
        SetPlayerObjState(false);
        SetKickObjState(false);
        SetFlagObjState(false);
        SetPrepareObjState(false);
        SetVoiceObjState(false);
    }

    public void SetVoiceObjState(bool isShow) => m_VoiceObj?.IsActive = isShow;

    public void SetNameTxt(string name) => m_NameTxt?.Value = name;

    public void SetPlayerObjState(bool isShow) => m_PlayerImage?.Object.Parent?.IsActive = isShow;

    /// <summary>Shows whether the player is ready, and plays a sound when they get ready.</summary>
    public void SetPrepareObjState(bool isShow)
    {
        if (isShow && m_PrepareObj is { IsActive: false }) SoundManager.Instance.Play("ready");
        m_PrepareObj?.IsActive = isShow;
    }

    public void SetFlagObjState(bool isShow) => m_FlagObj?.IsActive = isShow;

    public void SetKickObjState(bool isShow) => m_KickObj?.IsActive = isShow;
}
