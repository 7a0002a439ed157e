using DefProto;

namespace Client;

/// <summary>A place in a team: who has it, or nobody yet.</summary>
public sealed class TeamMatePlace : Component
{
    public Image head;
    public Text nameText;

    /// <summary>The look of those who are here is newer than the team's record of them.</summary>
    public void Show(TeamMate? mate)
    {
        var player = mate is null ? null : GameManager.Instance.GetPlayer(mate.PlayerId)?.playerData;
        nameText.Value = player?.nick_name ?? mate?.NickName ?? "";
        if (mate is null) Util.LoadAndSetImageSprite(head, "UI/Common/Textures/img_head_bg");
        else Util.ShowHeadPic(head, player?.avatar ?? mate.Avatar);
    }
}
