namespace Client;

/// <summary>The square in the woods, with its apple trees.</summary>
[Controls(SceneType.MainScene)]
public sealed partial class SceneMainController() : SceneController(SceneType.MainScene)
{
    private readonly Dictionary<int, DefProto.Tree> trees = [];

    public DefProto.Tree? GetTreeData(int index) => trees.GetValueOrDefault(index);

    public override void InitSceneObjects(IList<DefProto.SceneObject> objects)
    {
        foreach (var thing in objects)
            if (thing.Tree is { } tree) trees[thing.Id] = tree;
        GameManager.Instance.UpdateAllTreeState();
    }

    public void UpdateTreeData(int index, int apples, long nextTime)
    {
        trees[index] = new DefProto.Tree { AppleNum = apples, ProductTime = nextTime };
        GameManager.Instance.UpdateTreeState(index);
    }
}
