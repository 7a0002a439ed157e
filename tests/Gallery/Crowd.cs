namespace Gallery;

/// <summary>Adds sample players to the scene, for pictures of windows that show players.</summary>
public static class Crowd
{
    private static readonly string[] Names = ["星星", "小岛", "棉花糖", "爱看日落的猫咪船长和他的小伙伴们", "阿橘", "Momo", "晚风"];

    /// <summary>Adds up to seven players to the scene. Their uids are 1, 2, 3 and so on.</summary>
    public static void AddPlayers(int count = 7)
    {
        TableManager.Instance.LoadTables();
        GameManager.Instance.OnSCPlayerJoin(Names.Take(count).Select((name, index) => new DefProto.Player
        {
            Uid = index + 1,
            NickName = name,
            Avatar = 300001 + index,
            IsMale = index % 2 == 0,
        }));
        DataManager.Instance.UpdateMoney(1280, 66);
    }
}
