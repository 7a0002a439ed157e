namespace Mellowfig.Scripts.System.Pool;

/// <summary>What the pool makes copies of.</summary>
/// <param name="name">What it is asked for by.</param>
/// <param name="poolName">The object that holds the copies.</param>
/// <param name="amountToPool">So many are made at the start.</param>
/// <param name="shouldExpand">More are made when all are in use.</param>
public sealed record ObjectPoolItem(string name, Template objectToPool, string poolName, int amountToPool, bool shouldExpand);
