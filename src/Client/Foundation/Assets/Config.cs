namespace Client;

/// <summary>Built-in settings: the version of the content, and the server to download it from.</summary>
public sealed class Config
{
    public int version;
    public string remoteURL = "";
}
