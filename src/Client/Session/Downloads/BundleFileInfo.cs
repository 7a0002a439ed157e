namespace Client;

/// <summary>An entry in the list of content bundles.</summary>
public sealed class BundleFileInfo
{
    public string File = "";
    public string MD5 = "";
    public long Size;
    public int Preload;
    public bool NormalStartupNeedLoad;
    public List<long> GameRoomStartupNeedLoadGameIds = [];
    public List<long> GameRoomFormTeamNeedLoadGameIds = [];
}
