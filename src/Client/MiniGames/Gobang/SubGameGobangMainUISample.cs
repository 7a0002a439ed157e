namespace Gallery;

public sealed class SubGameGobangMainUISample : Sample
{
    public void Upright()
    {
        World.Current.Surface.Resize(720, 1280);
        Usual();
    }

    public void Usual()
    {
        World.Current.Surface.IsPortrait = true;
        TableManager.Instance.LoadTables();
        UIManager.Instance.OpenLevelWindow(UIDef.SubGameGobangMainUI, window =>
        {
            var screen = (SubGameGobangMainUI)window!;
            screen._LeftUpPlayer.SetPlayerData(new() { Nickname = "大熊", PhotoUrl = "avatar:300004", Color = DefProto.Gobang.Types.Color.Cwhite });
            screen._RightDownPlayer.SetPlayerData(new() { Nickname = "小满", PhotoUrl = "avatar:300001", Color = DefProto.Gobang.Types.Color.Cblack });
            screen._LeftUpPlayer.SetTimeImgFillAmount(0.6f);
        });
    }
}
