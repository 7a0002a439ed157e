namespace Mellowfig.Scripts.System.Pool;

/// <summary>Keeps unused pieces and effects of the match-three board, and hands them out again.</summary>
public sealed class ObjectPooler : SingletonOnce<ObjectPooler>
{
    public const string DefaultRootObjectPoolName = "Pooled Objects";

    private readonly Dictionary<string, List<SceneObject>> pooledObjects = [];
    private readonly Dictionary<string, SceneObject> holders = [];

    /// <summary>Returns an unused object, or null if all are in use and the pool may not create more.</summary>
    public SceneObject? GetPooledObject(string tag, bool active = true)
    {
        var known = GetPool(tag);
        known.RemoveAll(thing => !thing.IsAlive());
        var free = known.Find(thing => !thing.IsActive);
        if (free is null && FindSettings(tag) is { shouldExpand: true } item) free = CreateObject(item);
        free?.IsActive = active;
        return free;
    }

    public void PutBack(SceneObject obj) => obj.IsActive = false;

    protected override void OnStart()
    {
        foreach (var item in Settings)
            for (var i = GetPool(item.name).Count; i < item.amountToPool; i++) CreateObject(item);
    }

    private static List<ObjectPoolItem> Settings =>
        SubGameEliminate.Load<PoolerScriptable>("Scriptable/PoolSettings.asset")?.itemsToPool ?? [];

    private static ObjectPoolItem? FindSettings(string tag) => Settings.Find(item => item.name == tag);

    private List<SceneObject> GetPool(string tag) => pooledObjects.TryGetValue(tag, out var known) ? known : pooledObjects[tag] = [];

    private SceneObject CreateObject(ObjectPoolItem item)
    {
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
