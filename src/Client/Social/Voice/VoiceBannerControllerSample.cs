/*
 * Opens the voice banner window with four made-up players, keyed by their uids 1 to 4, once the
 * tables have been loaded.
 */
using GameServer;

namespace Gallery;

public sealed class VoiceBannerControllerSample : Sample
{
    public void ShowBanner()
    {
        TableManager.Instance.LoadTables();
        var players = new Dictionary<long, PlayerData?>();
        foreach (var (name, i) in new[] { "小满", "老船长", "米朵朵朵朵", "豆花" }.Select((name, i) => (name, i)))
            players[i + 1] = new PlayerData { uid = i + 1, nick_name = name, avatar = 300001 + i };
        UIManager.Instance.OpenLevelWindow(UIDef.UIVoiceBanner, args: players);
    }
}
