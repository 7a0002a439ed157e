namespace Client;

/// <summary>Someone on the stage, in a list where the contest host can select them.</summary>
public sealed class PersonItem : Component
{
    public Image m_PlayerImg;
    public Text m_PlayerNameTxt;
    public Toggle m_Toggle;

    private Action<bool>? changed;

    public void SetPlayerInfo(long playerId, bool isSelected, Action<bool> onChanged)
    {
        this.changed = null;
        if (GameManager.Instance.GetPlayer(playerId)?.playerData is { } player)
        {
            Util.ShowHeadPic(m_PlayerImg, player.avatar);
            m_PlayerNameTxt.Value = player.nick_name;
        }
        m_Toggle.IsOn = isSelected;
        this.changed = onChanged;
    }

    public void OnToggle() => changed?.Invoke(m_Toggle.IsOn);
}
