using DefProto;
using Goods = DefProto.EliminateDef.Types.Goods;

namespace Client;

/// <summary>Places the puzzle's items: a pile for each player, and a row in the middle.</summary>
public sealed partial class SceneEliminateController
{
    private const string m_EliminatePath = "EliminateItem";
    private const float RowWidth = 1.22f;
    private const int EffectTime = 3000;

    /// <summary>In the new version of the scene, piles of up to this many items form a spiral. Larger ones form rows.</summary>
    private const int SpiralSize = 25;

    private static readonly Vector3 Nowhere = new(-999, -999, -999);

    private readonly Vector3 m_LeftDownPos = new(-19, -1, -5);
    private readonly Vector3 m_RightUpPos = new(15, -1, -5);
    private readonly Vector3 m_NewLeftDownPos = new(-19, 0, -9.5f);
    private readonly Vector3 m_NewRightUpPos = new(-19, 0, -15);
    private readonly Dictionary<long, EliminateItem> m_EliminateItemDic = [];
    private readonly List<SceneObject> m_EffectObjList = [];

    /// <summary>Creates the items of a player's pile. They fall into their places from above.</summary>
    public void InitItems(bool isLeftPile, EliminateDef.Types.Mate mate)
    {
        for (var i = 0; i < mate.Goods.Count; i++)
        {
            if (m_EliminateItemDic.ContainsKey(mate.Goods[i].Uid) || FindOrCreateItem(mate.Goods[i]) is not { } item) continue;
            item.Transform.Position = GetPos(i, isLeftPile, mate.Goods.Count);
            item.Transform.LocalRotation = Angle.ToRotation(GetAngle(i));
        }
    }

    /// <summary>Returns the effect for a disappearing item. Effects that have ended are used again.</summary>
    public SceneObject? GetEffectObj()
    {
        if (m_EffectObjList.FindLast(effect => effect.IsAlive && !effect.IsActive) is { } free)
        {
            free.IsActive = true;
            return free;
        }
        var made = ResourceManager.Instance.LoadSceneObject("Assets/Art_Demo/Environment/Eliminate/Effects/Prefabs/PropEliminate.prefab");
        if (made is not null) m_EffectObjList.Add(made);
        return made;
    }

    /// <summary>Returns the position from which an item falls onto its pile.</summary>
    public Vector3 GetPos(int itemIndex, bool isLeftPile, int pileSize)
    {
        var (rows, columns) = m_IsNewScene ? (7, 7) : (9, 5);
        var cell = itemIndex;
        if (m_IsNewScene && pileSize <= SpiralSize) (cell, pileSize) = (GetSpiralCell(itemIndex), rows * columns);
        var layer = cell / (rows * columns);
        var left = pileSize - layer * rows * columns;
        var shift = left < rows * columns ? (rows - (left + columns - 1) / columns) / 2 : 0;
        var row = cell % (rows * columns) / columns + shift;
        var height = 2 + 1.5f * (cell % 2) + 3 * layer + (m_IsNewScene ? 1 : 0);
        var origin = (m_IsNewScene, isLeftPile) switch
        {
            (true, true) => m_NewLeftDownPos,
            (true, false) => m_NewRightUpPos,
            (false, true) => m_LeftDownPos,
            _ => m_RightUpPos,
        };
        var depth = RowWidth * row * (m_IsNewScene && !isLeftPile ? -1 : 1);
        return origin + new Vector3(cell % columns, height, depth);
    }

    /// <summary>Returns the cell for an index of the spiral, which starts in the centre of a 7×7 grid.</summary>
    private static int GetSpiralCell(int index)
    {
        if (index == 0) return 24;
        var ring = index < 9 ? 1 : 2;
        var (side, step) = Math.DivRem(index - (2 * ring - 1) * (2 * ring - 1), 2 * ring);
        var (row, column) = side switch
        {
            0 => (3 - ring, 3 - ring + step),
            1 => (3 - ring + step, 3 + ring),
            2 => (3 + ring, 3 + ring - step),
            _ => (3 + ring - step, 3 - ring),
        };
        return row * 7 + column;
    }

    /// <summary>Returns an item's rotation. It looks random, but is the same for both players.</summary>
    private static Vector3 GetAngle(int itemIndex) =>
        new(GetRandomAngle(itemIndex), GetRandomAngle(10 * itemIndex), GetRandomAngle(100 * itemIndex));

    private static int GetRandomAngle(int seed) => new Random(seed).Next(360);

    private static Vector3 GetMiddlePosition(int index) => EliminateMiddlePos.Instance?.GetMiddlePos(index) ?? Nowhere;

    /// <summary>
    /// Returns the scene object of an item, and creates it if necessary. Returns null if the type of the item is unknown.
    /// </summary>
    private EliminateItem? FindOrCreateItem(Goods goods, bool isFrozen = false)
    {
        if (m_EliminateItemDic.TryGetValue(goods.Uid, out var known) && known.IsAlive) return known;
        if (TableManager.Instance.GetEliminateModelByID(goods.Id) is not { PreafabPath: { } path }) return null;
        if (ResourceManager.Instance.LoadSceneObject($"Assets/Art_Demo/Environment/Eliminate/Prefab/{m_EliminatePath}.prefab")
            ?.Get<EliminateItem>() is not { } item)
            return null;
        item.Object.SetParent(m_EliminateParent);
        item.Transform.Position = Nowhere;
        item.InitChild(path, goods);
        if (isFrozen) item.EnbaleRigibodyGravity(false);
        return m_EliminateItemDic[goods.Uid] = item;
    }

    private void PlaceMiddleItems(IList<Goods> row)
    {
        for (var i = 0; i < row.Count; i++)
        {
            if (FindOrCreateItem(row[i], isFrozen: true) is not { } item) continue;
            item.Object.SetParent(m_EliminateParent);
            item.SetMiddlePos(GetMiddlePosition(i));
        }
    }

    private void UpdateMiddleItems(SCEliminateInfoPush push, SCEliminateInfoPush last)
    {
        for (var i = 0; i < push.EliminateIndex.Count; i++)
        {
            var place = push.EliminateIndex[i];
            if (place < 0 || place >= last.CheckList.Count || FindOrCreateItem(last.CheckList[place], isFrozen: true) is not { } item)
                continue;
            var isFirst = i == 0;
            item.SetUpEndPos(new Vector3(0, 5, m_IsNewScene ? -12.4f : 0), () => Vanish(item, isFirst));
        }
        PlaceMiddleItems(push.CheckList);
        if (push.CheckList.Count > 0) PlaySound("Eliminate3");
    }

    private void Vanish(EliminateItem item, bool withEffect)
    {
        var place = item.Transform.Position;
        m_EliminateItemDic.Remove(item.GoodsData.Uid);
        item.Object.Destroy();
        if (!withEffect) return;
        PlaySound("Eliminate2");
        if (GetEffectObj() is not { } effect) return;
        effect.Transform.Position = place;
        RunAfter(EffectTime, () => effect.IsActive = false);
    }
}
