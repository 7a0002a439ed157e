namespace Packing;

/// <summary>The entry for one content bundle in the version list. The names of the properties are part of the list's format.</summary>
internal sealed record BundleEntry(
    string File,
    string MD5,
    long Size,
    int Preload,
    bool NormalStartupNeedLoad,
    long[] GameRoomStartupNeedLoadGameIds,
    long[] GameRoomFormTeamNeedLoadGameIds);
