namespace GameServer;

/// <summary>What is known of somebody in the scene. The own player's holds what was last told to the server.</summary>
public sealed class PlayerData
{
    public int avatar;
    public string nick_name = "";
    public Vector3 position;
    public float rotation;
    public float speed;
    public float speedV;
    public long uid;
    public int emoji;
    public long emojiEndTime;
    public int appleNum;
    public int bugNum;
    public string titile = "";
    public IList<DefProto.PlayerStateProps> props = [];
    public bool isMale;
    public int eliminateLevel;
}
