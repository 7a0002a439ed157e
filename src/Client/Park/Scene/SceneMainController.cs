namespace Client;

/// <summary>The square in the woods, with its apple trees.</summary>
[Controls(SceneType.MainScene)]
public sealed partial class SceneMainController() : SceneController(SceneType.MainScene)
{
    private readonly Dictionary<int, DefProto.SceneTree> trees = [];

    public DefProto.SceneTree? GetTreeData(int index) => trees.GetValueOrDefault(index);

    public override void InitSceneObjects(IList<DefProto.SceneObject> objects)
    {
        foreach (var thing in objects)
            if (thing.Tree is { } tree) trees[thing.TemplateId] = tree;
        GameManager.Instance.UpdateAllTreeState();
    }

    public void UpdateTreeData(int index, int apples, long nextTime)
    {
        trees[index] = new DefProto.SceneTree { AppleNum = apples, ProductTime = nextTime };
        GameManager.Instance.UpdateTreeState(index);
    }
}
