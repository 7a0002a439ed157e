namespace Client;

/// <summary>Somebody who was found.</summary>
public sealed class FindPlayerItemController : Component
{
    public Image head;
    public Text nameText;

    private FindPlayerController main;
    private long uid;

    public void InitData(FindPlayerController main, PlayerData player)
    {
        this.main = main;
        uid = player.uid;
        nameText.Value = player.nick_name;
        Util.ShowHeadPic(head, player.avatar);
    }

    public void OnClickFollow() => main.Follow(uid);
}
