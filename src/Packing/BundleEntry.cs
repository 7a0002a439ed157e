namespace Packing;

/// <summary>One bundle in the version list, with the list's own key names.</summary>
internal sealed record BundleEntry(
    string File,
    string MD5,
    long Size,
    int Preload,
    bool NormalStartupNeedLoad,
    long[] GameRoomStartupNeedLoadGameIds,
    long[] GameRoomFormTeamNeedLoadGameIds);
