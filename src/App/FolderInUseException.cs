namespace App;

/// <summary>Thrown if another game window is using the data folder. The message can be shown to the player.</summary>
/// <param name="unusedFolder">Another folder, which the next window can use.</param>
public sealed class FolderInUseException(string unusedFolder)
    : InvalidOperationException("游戏已经打开了。再开一个窗口，会以另一位玩家的身份进入。")
{
    public string UnusedFolder => unusedFolder;
}
