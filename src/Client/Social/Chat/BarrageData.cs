namespace Client;

/// <summary>One comment that floats by, and who made it.</summary>
public sealed class BarrageData
{
    public string info = "";
    public string name = "";
    public long id;
    public int avatarId;

    public static BarrageData Of(PlayerData player, string info) =>
        new() { info = info, name = player.nick_name, id = player.uid, avatarId = player.avatar };
}
