using DefProto;

namespace Client;

/// <summary>The result of a ranked match, for the window that shows it.</summary>
public sealed record RankGameAccountData(long HouseId, bool IsWin, IReadOnlyDictionary<long, Qualifying.Types.House> AllHouse);
