namespace Client;

/// <summary>What is built into the program about its content: the version, and the server that has it.</summary>
public sealed class Config
{
    public int version;
    public string remoteURL = "";
}
