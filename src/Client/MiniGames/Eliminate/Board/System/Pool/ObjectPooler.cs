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
        var known = Of(tag);
        known.RemoveAll(thing => !thing.IsAlive());
        var free = known.Find(thing => !thing.IsActive);
        if (free is null && Find(tag) is { shouldExpand: true } item) free = Make(item);
        free?.IsActive = active;
        return free;
    }

    public void PutBack(SceneObject obj) => obj.IsActive = false;

    protected override void OnStart()
    {
        foreach (var item in Settings)
            for (var i = Of(item.name).Count; i < item.amountToPool; i++) Make(item);
    }

    private static List<ObjectPoolItem> Settings =>
        SubGameEliminate.Load<PoolerScriptable>("Scriptable/PoolSettings.asset")?.itemsToPool ?? [];

    private static ObjectPoolItem? Find(string tag) => Settings.Find(item => item.name == tag);

    private List<SceneObject> Of(string tag) => pooledObjects.TryGetValue(tag, out var known) ? known : pooledObjects[tag] = [];

    private SceneObject Make(ObjectPoolItem item)
    {
        if (!holders.TryGetValue(item.poolName, out var holder))
        {
            holders[item.poolName] = holder = new SceneObject(item.poolName);
            holder.SetParent(Object);
        }
        var made = item.objectToPool.Make(holder);
        made.IsActive = false;
        Of(item.name).Add(made);
        return made;
    }
}
