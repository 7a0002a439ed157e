namespace Client;

/// <summary>A comment that flies over the stage, and the name of its author.</summary>
public sealed class BarrageData
{
    public string info = "";
    public string name = "";
    public long id;
    public int avatarId;

    public static BarrageData Create(PlayerData author, string commentText) =>
        new() { info = commentText, name = author.nick_name, id = author.uid, avatarId = author.avatar };
}
