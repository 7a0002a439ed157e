namespace GameServer;

/// <summary>The name and avatar under which a player appears in the game.</summary>
public sealed class RoleData
{
    public int avatar;
    public string nick_name = "";
    public long uid;

    public static RoleData From(DefProto.Role role) => new() { uid = role.Uid, avatar = role.Avatar, nick_name = role.NickName };
}
