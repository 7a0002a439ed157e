using System.Globalization;

namespace GameServer;

/// <summary>The address of the game server.</summary>
public sealed class ServerInfo : IClearable, ISurvivesSoftClear
{
    public const int DEFAULT_SERVER_PORT = 3250;

    private const int DefaultGMPort = 8080;
    private const string SecondEdition = "lorrin";

    /// <summary>By default, the game connects to a server on the player's own computer.</summary>
    private const string BuiltinHost = "127.0.0.1";

    public string ServerHost = "";
    public int ServerPort = DEFAULT_SERVER_PORT;
    public string GMServerHost = "";
    public int GMServerPort = DefaultGMPort;
    public ServerType serverType = ServerType.Dev;
    public bool hasInit;

    public static ServerInfo Instance => SingletonStatic<ServerInfo>.Instance;

    public bool HandleBySelf => true;

    public void FetchServerHost()
    {
        if (hasInit) return;
        PlatformCompatManager.Instance.GetServicesUrl(out var url, out var port, out var gmPort);
        if (!string.IsNullOrEmpty(url))
        {
            serverType = ServerType.Define;
            ServerHost = GMServerHost = url;
            ServerPort = ParsePort(port, DEFAULT_SERVER_PORT);
            GMServerPort = ParsePort(gmPort, DefaultGMPort);
        }
        else
        {
            serverType = PlatformCompatManager.Instance.GetServiceType();
            ServerPort = DEFAULT_SERVER_PORT;
            ServerHost = HostAppInfo.Instance.biz == SecondEdition && serverType == ServerType.Dev ? "" : BuiltinHost;
            if (serverType == ServerType.Debug) (GMServerHost, GMServerPort) = (BuiltinHost + "/gm", 80);
            else if (serverType == ServerType.Dev) (GMServerHost, GMServerPort) = (ServerHost, DefaultGMPort);
        }
        hasInit = true;
    }

    /// <summary>Returns the server's address, or null if it hasn't been chosen yet.</summary>
    public string? GetServerHost() => hasInit ? ServerHost : null;

    public bool HasCleared() => false;

    public void Clear()
    {
        ServerHost = GMServerHost = "";
        ServerPort = DEFAULT_SERVER_PORT;
        GMServerPort = DefaultGMPort;
        serverType = ServerType.Dev;
        hasInit = false;
    }

    private static int ParsePort(string? text, int defaultValue) =>
        int.TryParse(text, NumberStyles.None, CultureInfo.InvariantCulture, out var number) ? number : defaultValue;
}
