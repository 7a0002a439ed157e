namespace GameServer;

/// <summary>What the client knows about a player in the scene.</summary>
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
