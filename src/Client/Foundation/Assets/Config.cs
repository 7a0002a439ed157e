namespace Client;

/// <summary>The program's built-in information about its content: the version, and the server to download it from.</summary>
public sealed class Config
{
    public int version;
    public string remoteURL = "";
}
