/*
 * Opens the treasure box result for two different item ids, and loads the tables before the window
 * that has to display the item.
 */
using DefProto;

namespace Gallery;

public sealed class JewelBoxResultSample : Sample
{
    public void Coins() => Open(1002);

    public void ShowAvatarReward() => Open(300014);

    private static void Open(int item)
    {
        TableManager.Instance.LoadTables();
        UIManager.Instance.OpenPopWindow(
            UIDef.UIAirJewelBoxResult, args: new JewelBoxResult.Arg { item = new Item { ItemConfigId = item } });
    }
}
