namespace App;

/// <summary>Another window plays with this folder; the message is for the player.</summary>
/// <param name="free">One that the next window can have.</param>
public sealed class FolderInUseException(string path, string free)
    : InvalidOperationException($"游戏已经打开了，{path} 正在被使用。再开一个窗口，会以另一位玩家的身份进入。")
{
    public string Free => free;
}
