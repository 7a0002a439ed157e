using DefProto;

namespace Client;

/// <summary>How a match has ended, for the window that shows it.</summary>
public sealed record RankGameAccountData(long HouseId, bool IsWin, IReadOnlyDictionary<long, Qualifying.Types.House> AllHouse);
