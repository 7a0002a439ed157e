/*
 * Reuses board objects by deactivating them instead of destroying them. OnStart fills each pool to
 * its configured amount, GetPooledObject hands out the first inactive copy, and PutBack makes a
 * copy available again. The active flag is the only record of use, so code that deactivates a copy
 * in another way also frees it.
 */
namespace Mellowfig.Scripts.System.Pool;

/// <summary>Keeps unused pieces and effects of the match-three board, and hands them out again.</summary>
public sealed class ObjectPooler : SingletonOnce<ObjectPooler>
{
    public const string DefaultRootObjectPoolName = "Pooled Objects";

    private readonly Dictionary<string, List<SceneObject>> pooledObjects = [];
    private readonly Dictionary<string, SceneObject> holders = [];

    /// <summary>Returns an unused object, or null if all are in use and the pool may not create more.</summary>
    public SceneObject? GetPooledObject(string objectName, bool active = true)
    {
        var known = GetPool(objectName);
        // Copies may have been destroyed while in the list, so they are dropped before the search
        // reads their state.
        known.RemoveAll(thing => !thing.IsAlive());
        var free = known.Find(thing => !thing.IsActive);
        if (free is null && FindPoolItem(objectName) is { shouldExpand: true } item) free = CreatePooledObject(item);
        // With active set to false the copy still counts as free, so the caller must activate it
        // before the next request for that name.
        free?.IsActive = active;
        return free;
    }

    public void PutBack(SceneObject pooledObject) => pooledObject.IsActive = false;

    protected override void OnStart()
    {
        // Existing copies count towards the amount: with 3 present and 5 wanted, two are made.
        foreach (var item in Settings)
            for (var i = GetPool(item.name).Count; i < item.amountToPool; i++) CreatePooledObject(item);
    }

    private static List<ObjectPoolItem> Settings =>
        SubGameEliminate.Load<PoolerScriptable>("Scriptable/PoolSettings.asset")?.itemsToPool ?? [];

    private static ObjectPoolItem? FindPoolItem(string objectName) => Settings.Find(item => item.name == objectName);

    private List<SceneObject> GetPool(string objectName) =>
        pooledObjects.TryGetValue(objectName, out var known) ? known : pooledObjects[objectName] = [];

    private SceneObject CreatePooledObject(ObjectPoolItem item)
    {
        // Kinds that name the same pool share one holder.
        if (!holders.TryGetValue(item.poolName, out var holder))
        {
            holders[item.poolName] = holder = new SceneObject(item.poolName);
            holder.SetParent(Object);
        }
        var made = item.objectToPool.CreateObject(holder);
        made.IsActive = false;
        GetPool(item.name).Add(made);
        return made;
    }
}
