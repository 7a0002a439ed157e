/*
 * Keeps the server's scene objects by ID and tells GameManager when tree data has changed.
 * InitSceneObjects stores a list of objects, UpdateTreeData changes one tree, and InteractiveTree
 * reads the result through GetTreeData.
 */
namespace Client;

/// <summary>The scene controller for the square in the woods. It stores how many apples are on each tree.</summary>
[SceneController(SceneType.MainScene)]
public sealed partial class SceneMainController : SceneController
{
    private const int MostApples = 3;

    public SceneMainController() : base(SceneType.MainScene) => AllowInvitationsAfterLoading();

    /// <summary>
    /// Null if the object is unknown or has no tree data; InteractiveTree then counts 3 apples.
    /// </summary>
    public DefProto.SceneTree? GetTreeData(int treeID) => sceneObjects.GetValueOrDefault(treeID)?.Tree;

    public override void InitSceneObjects(IList<DefProto.SceneObject> objects)
    {
        foreach (var thing in objects) sceneObjects[(int)thing.Uid] = thing;
        GameManager.Instance.UpdateAllTreeState();
    }

    public void UpdateTreeData(int treeID, int curAppleNum, long productAppleTime)
    {
        // An update can come before the object is known, so a missing entry is created.
        if (!sceneObjects.TryGetValue(treeID, out var known)) sceneObjects[treeID] = known = new DefProto.SceneObject { Uid = treeID };
        known.Tree ??= new DefProto.SceneTree { AppleMaxNum = MostApples };
        known.Tree.AppleNum = curAppleNum;
        known.Tree.ProductTime = productAppleTime;
        GameManager.Instance.UpdateTreeState(treeID);
    }
}
