using DefProto;

namespace Client;

/// <summary>Shows a team member's name and portrait.</summary>
public sealed class TeamMatePlace : Component
{
    public Image head;
    public Text nameText;

    /// <summary>Shows a team member, or an empty portrait if there is none.</summary>
    public void Show(TeamMate? mate)
    {
        var player = mate is null ? null : GameManager.Instance.GetPlayer(mate.PlayerId)?.playerData;
        nameText.Value = player?.nick_name ?? mate?.NickName ?? "";
        if (mate is null) Util.LoadAndSetImageSprite(head, "UI/Common/Textures/img_head_bg");
        else Util.ShowHeadPic(head, player?.avatar ?? mate.Avatar);
    }
}
