using Mellowfig.Scripts.Items;
using Mellowfig.Scripts.TargetScripts;

namespace Mellowfig.Scripts.Level;

/// <summary>A match-three level with its boards, colours and targets.</summary>
public sealed class LevelData
{
    public bool SpawnerExits;
    public string Name = "";
    public int levelNum;

    /// <summary>The boards of the level, one for each part.</summary>
    public List<FieldData> fields = [];
    public string targetName = "";
    public TargetContainer? target;
    public Target? targetObject;
    public int limit = 25;

    /// <summary>Number of different colours among the pieces.</summary>
    public int colorLimit = 5;
    public int star1 = 100;
    public int star2 = 300;
    public int star3 = 500;
    public bool enableMarmalade;
    public int currentSublevelIndex;
    public List<TargetContainer> targetEditorArray = [];
    public List<TargetCounter> TargetCounters = [];
    public bool generateIngredientOnlyFromSpawner;

    public int maxRows => GetField().maxRows;

    public int maxCols => GetField().maxCols;

    public FieldData GetField() => fields[currentSublevelIndex];

    public FieldData GetField(int boardIndex)
    {
        currentSublevelIndex = boardIndex;
        return fields[boardIndex];
    }

    public LevelData DeepCopy(int levelNumber)
    {
        var copy = (LevelData)MemberwiseClone();
        (copy.levelNum, copy.Name) = (levelNumber, $"Level {levelNumber}");
        copy.fields = [.. fields.Select(field => field.DeepCopy())];
        copy.TargetCounters = [];
        return copy;
    }

    public void CheckLayers()
    {
        foreach (var field in fields) field.ConvertToLayered();
    }

    public void LoadTargetObject()
    {
        targetEditorArray = SubGameEliminate.Load<TargetEditorScriptable>("Levels/TargetEditorScriptable.asset")?.targets ?? [];
        target = targetEditorArray.Find(known => known.name == targetName);
        targetObject = Target.Create(targetName);
    }

    public void InitTargetObjects(bool forPlay)
    {
        if (!forPlay) return;
        TargetCounters.Clear();
        foreach (var entry in SubGameEliminate.Load<TargetLevel>($"Levels/Targets/TargetLevel{levelNum}.asset")?.targets ?? [])
            if (targetEditorArray.Find(known => known.name == entry.kind) is { } container)
                TargetCounters.Add(new TargetCounter(entry, container, this));
        TargetCounters.RemoveAll(counter => counter.targetLevel.setCount == SetCount.Manually && counter.count == 0);
    }

    public bool IsTotalTargetReached() => TargetCounters.All(counter => counter.IsTotalTargetReached());

    public bool IsTargetReachedSublevel() => TargetCounters.All(counter => counter.IsTargetReachedSublevel());

    public bool WaitForMoveOut() => TargetCounters.Any(counter => counter.NotFinishUntilMoveOut);

    public List<TargetCounter> GetTargetsByAction(CollectingTypes action) =>
        TargetCounters.FindAll(counter => counter.collectingAction == action);

    public bool IsTargetByActionExist(CollectingTypes action) => TargetCounters.Exists(counter => counter.collectingAction == action);

    /// <summary>Returns the kind of the level's first target, or null if there is none.</summary>
    /// <param name="skipStars">Whether to skip score and jelly targets, which flying marmalades can't hit.</param>
    public TargetContainer? GetFirstTarget(bool skipStars) =>
        TargetCounters.Find(
            counter => !skipStars || !counter.IsTargetStars && counter.collectingAction != CollectingTypes.Spread)?.targetLevel;

    /// <summary>Marks a piece if it counts towards one of the level's targets.</summary>
    public void SetItemTarget(Item item)
    {
        if (TargetCounters.Exists(counter => counter.CountsSprite(item.GetSprite()))) MarkAsTarget(item.Object, item.field);
    }

    /// <summary>Marks a block if it counts towards one of the level's targets, and increases the target's count.</summary>
    public void SetSquareTarget(SceneObject block, SquareTypes squareType, FieldBoard? field)
    {
        if (TargetCounters.Find(counter => counter.targetLevel.name == squareType.ToString()) is not { } counter) return;
        MarkAsTarget(block, field);
        counter.changeCount(1);
    }

    private static void MarkAsTarget(SceneObject thing, FieldBoard? field) =>
        (thing.Get<TargetComponent>() ?? thing.Add<TargetComponent>()).field = field;
}
