/*
 * Opens the invitation window with fixed guests after loading the tables. Because the list is
 * passed in, the window shows it directly and never starts its repeated fetch.
 */
using DefProto;

namespace Gallery;

public sealed class UILobbyInviteSample : Sample
{
    public void ShowPlayers()
    {
        TableManager.Instance.LoadTables();
        UIManager.Instance.OpenPopWindow(UIDef.UILobbyInvite, args: new SCHouseGuestList
        {
            Guests =
            {
                new HouseGameUser { Uid = 1, Nickname = "安娜", PhotoUrl = "avatar:300001" },
                new HouseGameUser { Uid = 2, Nickname = "本", PhotoUrl = "avatar:300002" },
                new HouseGameUser { Uid = 3, Nickname = "小鹿", PhotoUrl = "avatar:300003" },
            },
            Busy = { [2] = (long)SubGameType.Gobang, [3] = 0 },
        });
    }

    /// <summary>
    /// An empty list isn't null, so the window shows its nobody object.
    /// </summary>
    public void ShowEmptyList() => UIManager.Instance.OpenPopWindow(UIDef.UILobbyInvite, args: new SCHouseGuestList());
}
