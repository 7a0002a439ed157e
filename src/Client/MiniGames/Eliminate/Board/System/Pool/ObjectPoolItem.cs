namespace Mellowfig.Scripts.System.Pool;

/// <summary>Settings for one kind of object in the pool.</summary>
/// <param name="name">Name by which callers request a copy.</param>
/// <param name="poolName">Name of the scene object that holds the copies.</param>
/// <param name="shouldExpand">Whether to create more copies when all are in use.</param>
public sealed record ObjectPoolItem(string name, Template objectToPool, string poolName, int amountToPool, bool shouldExpand);
