/*
 * Opens the rename window with an example nickname and no account.
 */
namespace Gallery;

public sealed class UIRenamePanelSample : Sample
{
    public void ShowWindow() =>
        UIManager.Instance.ShowSubPopWindow(UIDef.UIRenamePanel, args: new UIRenamePanel.RenameData { NoteName = "小满姐姐" });
}
