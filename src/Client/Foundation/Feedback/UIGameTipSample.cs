/*
 * Loads the tables first, because both the ID list and the window read tips from them.
 */
namespace Gallery;

public sealed class UIGameTipSample : Sample
{
    public void ShowFirstPage()
    {
        TableManager.Instance.LoadTables();
        UIGameTip.ShowUIGameTip(
            new UIGameTip.UIGameTipData { Titile = "玩法介绍", InfoList = [.. TableManager.Instance.GetGameTipList()!.Select(tip => tip.ID)] });
    }
}
