/*
 * Shows a name and a picture for a player id. The player object in GameManager comes first, then
 * the data that the server sent with the team. An id known to neither, such as 0 for a free place,
 * gives an empty name and the default picture.
 */
namespace Client;

/// <summary>One player of a team, or a free place.</summary>
public sealed class MatchGamePlayerItem : Component
{
    public Image? m_PlayerIconImg;
    public Text? m_PlayerNameTxt;

    private Sprite? m_DefaultSprite;

    public void SetPlayerData(long id)
    {
        if (GameManager.Instance.GetPlayer(id) is { playerData: { } known })
        {
            SetPlayerName(known.nick_name);
            SetPlayerIcon(known.avatar);
            return;
        }
        var mate = CommonTeamController.Instance.TryGetTeamMemberInfo(id);
        SetPlayerName(mate?.NickName ?? "");
        SetPlayerIcon(mate?.Avatar ?? 0);
    }

    public void SetPlayerName(string name) => m_PlayerNameTxt?.Value = name;

    public void SetPlayerIcon(int avatarId)
    {
        if (m_PlayerIconImg is not { } image) return;
        if (avatarId != 0) Util.ShowHeadPic(image, avatarId);
        else image.Sprite = m_DefaultSprite;
    }

    /// <summary>
    /// Keep the initial picture before SetPlayerIcon replaces it, so that a place that becomes free
    /// can show it again.
    /// </summary>
    protected override void OnCreate() => m_DefaultSprite = m_PlayerIconImg?.Sprite;
}
