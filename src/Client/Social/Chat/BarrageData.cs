namespace Client;

/// <summary>A comment that flies over the stage, with its author.</summary>
public sealed class BarrageData
{
    public string info = "";
    public string name = "";
    public long id;
    public int avatarId;

    public static BarrageData Create(PlayerData player, string info) =>
        new() { info = info, name = player.nick_name, id = player.uid, avatarId = player.avatar };
}
