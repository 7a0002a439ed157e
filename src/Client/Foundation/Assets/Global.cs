/*
 * Holds shared constants and works out where downloaded content lies, on the server and on disk.
 * The version in both places comes from Config, which is read on first use through
 * ResourceManager. The results are kept in one StaticVar, so the address and the version folder
 * stay fixed until its Clear. IsInCacheFolder compares full paths, in which ".." is already
 * resolved.
 */
using System.Text.Json;

namespace Client;

/// <summary>Constants that many features share, and the locations of downloaded content.</summary>
public static class Global
{
    /// <summary>
    /// Content addresses and folders use Config.version, not this number. Constants are copied into
    /// the assemblies that use them, so those must be rebuilt after a change.
    /// </summary>
    public const int VERSION = 25;
    public const int DEFAULT_SCREEN_WIDTH = 1080;
    public const int DEFAULT_SCREEN_HEIGHT = 1440;
    public const float MAX_SCREEN_CLICK_OFFSET = 10;
    public const float OPERATION_MOVE_SCREEN_DISTANCE = 50;
    public const bool NEW_LOOK_ROTATE = true;
    public const int TEAM_COUNT = 10;
    public const int TEAM_MEMBER_MAX_COUNT = 6;
    public const int TEAM_MEMBER_MIN_COUNT = 3;
    public const int TEAM_NAME_MAX_LENGTH = 12;
    public const int MAX_TREE_APPLE_NUM = 3;
    /// <summary>
    /// The three id ranges below don't overlap, and the hundred thousands tell them apart: 250000
    /// lies among the props, while 200000 belongs to no range.
    /// </summary>
    public const int GiftMinID = 100001;
    public const int GiftMaxID = 199999;
    public const int PropsMinID = 200001;
    public const int PropsMaxID = 299999;
    public const int AvatarMinID = 300001;
    public const int AvatarMaxID = 399999;
    /// <summary>
    /// GetContentUrl uses this on whatever system the game runs: with content version 7, the
    /// address ends in "android/v7/".
    /// </summary>
    public const string PlatformType = "android";
    public const string INTERACTIVE_ITEM_TREE = "interactive_item_tree";
    public const string INTERACTIVE_ITEM_CONTAINER = "interactive_item_container";
    public const string TAG_Notice = "Notice";
    public const string TAG_PLAYER = "Player";
    public const string TAG_PET = "Pet";
    public const string TAG_GROUND = "Ground";
    public const string TAG_TREE = "Tree";
    public const string TAG_CONTAINER = "Container";
    public const string TAG_GiftFixedPos = "GiftFixedPos";
    public const string TAG_Fishing = "Fishing";
    public const string TAG_CarriagePhoto = "CarriagePhoto";
    public const string TAG_PKORebornGift = "PKORebornGift";
    public const string TAG_Boat = "Boat";
    public const string TAG_BasketballMachine = "BasketballMachine";
    public const string TAG_WishingTree = "WishingTree";
    public const string TAG_PuzzleThing = "PuzzleThing";
    public const string TAG_GobangSlot = "GobangSlot";
    public const string TAG_GobangBoard = "GobangBoard";
    public const string TAG_EndChunkBell = "EndChunkBell";
    public const string TAG_ParkCannon = "ParkCannon";
    public const string TAG_Air_Jewel_Box = "AirDropBox";
    public const string TAG_PopUpBucket = "PopUpBucket";
    public const string TAG_PARKCHAIR = "ParkChair";

    private static StaticVar State => SingletonStatic<StaticVar>.Instance;

    /// <summary>
    /// While no configuration is found this stays null, and the next read tries to load it again.
    /// </summary>
    public static Config? Config => State._config ??= LoadConfig();

    /// <summary>The address from which this version's bundles are downloaded.</summary>
    public static string RemoteURLWithVersion =>
        State._remoteURLWithVersion ??= GetContentUrl(ClientSettings.Current.ContentServer ?? Config?.remoteURL);

    /// <summary>
    /// Must not depend on Config: the constructor of ResourceManager can read this path, and
    /// LoadConfig needs ResourceManager.
    /// </summary>
    public static string ResCachePath => Path.Combine(ClientSettings.Current.DataFolder, "res_cache");

    public static string ResVersionPath => State._resVersionPath ??= Path.Combine(ResCachePath, $"v{Config?.version}");

    public static float CanvasScale
    {
        get => State._canvasScale;
        set => State._canvasScale = value;
    }

    /// <summary>Returns the address of this version's bundles on a server.</summary>
    public static string GetContentUrl(string? serverUrl) => $"{serverUrl}{PlatformType}/v{Config?.version}/";

    /// <summary>
    /// Returns whether a path lies in the cache folder. Check every path from a downloaded list or table, because it could point anywhere.
    /// </summary>
    public static bool IsInCacheFolder(string path) =>
        !path.Contains('\0')
            && Path.GetFullPath(path).StartsWith(Path.GetFullPath(ResCachePath) + Path.DirectorySeparatorChar, StringComparison.Ordinal);

    private static Config? LoadConfig()
    {
        // Any service type but Release gets the debug file. ResourceManager can complete these
        // short names from the built-in content, where "Assets/Resources/" goes in front and any
        // extension matches.
        var name = PlatformCompatManager.Instance.GetServiceType() == GameServer.ServerType.Release
            ? "Config/config_release"
            : "Config/config_debug";
        // Config consists of public fields, which the serializer skips without these options;
        // version would then stay 0.
        return ResourceManager.Instance.LoadWithAssetPath<TextAsset>(name) is { } text
            ? JsonSerializer.Deserialize<Config>(text.Text, JsonFields.Options)
            : null;
    }

    public sealed class StaticVar : IClearable, ISurvivesSoftClear
    {
        public Config? _config;
        public string? _remoteURLWithVersion;
        public string? _resVersionPath;
        public float _canvasScale = 1;

        public bool HandleBySelf => true;

        public bool HasCleared() => _config is null;

        public void Clear()
        {
            if (HasCleared()) return;
            _config = null;
            // Both strings contain the version from _config, so they must go with it, or a new
            // configuration would be paired with old locations.
            _remoteURLWithVersion = _resVersionPath = null;
            _canvasScale = 1;
        }
    }
}
