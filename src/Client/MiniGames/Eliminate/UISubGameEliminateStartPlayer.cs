using PlayerInfo = DefProto.MatchThree.Types.Player;

namespace Client;

/// <summary>A player's card in the introduction before a match-three game.</summary>
public sealed class UISubGameEliminateStartPlayer : Component
{
    public Text _NameTxt;
    public Image _HeadImg;
    public SceneObject _BlueBgObj;
    public SceneObject _RedBgObj;
    public Image _orderImage;

    /// <summary>Sprites for the player's number in the turn order. Number 1 is at index 1.</summary>
    public Sprite[] _orderSpriteArray = [];

    /// <summary>Highlight around the card while this player's place in the turn order is announced.</summary>
    public SceneObject _effect;
    public Sprite? m_DefaultSprite;

    [NotASetting]
    public long PlayerId { get; set; }

    public void SetData(PlayerInfo? player)
    {
        if (player is null) return;
        PlayerId = player.Uid;
        SetOrderTxt(0);
        SetNameTxt(player.NickName);
        FormTeamDataManager.Instance.ShowHeadPic(_HeadImg, player.PhotoUrl, m_DefaultSprite);
        SetHeadBg(player.Color == DefProto.MatchThree.Types.PlayerColor.PcBlue);
    }

    /// <summary>Shows the player's number in the turn order.</summary>
    /// <param name="turnNumber">The number, starting at 1, or 0 to hide it.</param>
    public void SetOrderTxt(int turnNumber)
    {
        _orderImage.Object.Parent!.IsActive = turnNumber > 0;
        if (turnNumber > 0) _orderImage.Sprite = _orderSpriteArray.ElementAtOrDefault(turnNumber);
    }

    public void SetEffectObjState(bool isShow) => _effect.IsActive = isShow;

    public void SetNameTxt(string name) => _NameTxt.Value = name;

    public void SetHeadBg(bool isBlue) => (_BlueBgObj.IsActive, _RedBgObj.IsActive) = (isBlue, !isBlue);

    protected override void OnCreate() => SetEffectObjState(false);
}
