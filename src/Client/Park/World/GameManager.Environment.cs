using System.Globalization;

namespace Client;

/// <summary>Finds the objects in a scene that the player can use, such as apple trees.</summary>
public sealed partial class GameManager
{
    private const string TreePrefix = "Tree_Fruits_Apples (";
    private const string ContainerPrefix = "container_";

    private readonly Dictionary<int, InteractiveTree> interactiveTreeMap = [];
    private readonly Dictionary<int, SceneObject> containerMap = [];
    private SceneObject? woodSceneObj;
    private SceneObject? ghostSceneObj;

    /// <summary>The appearance of the woods. 1 is the normal one, and 2 shows the ghosts at night.</summary>
    [NotASetting]
    public int gameState { get; private set; }

    public void SetGameSceneState(int newState)
    {
        if (SceneMan.Instance.GetCurrentSceneType() != SceneType.MainScene || newState == gameState) return;
        gameState = newState;
        if (newState is not (1 or 2)) return;
        woodSceneObj?.SmartSetActive(newState == 1);
        ghostSceneObj?.SmartSetActive(newState == 2);
    }

    /// <summary>Opens the main screen if necessary, and adds icons to objects in a new scene.</summary>
    private void InitSceneEnvironment()
    {
        if (!mainUI.IsAlive() && ResourceManager.Instance.LoadSceneObject(UIDef.UIMain) is { } screen)
        {
            mainUI = screen.Get<MainUI>();
            UIManager.Instance.OpenLevelWindow(screen);
        }
        if (GiftManager.CheckNull()) new SceneObject("Gifts").Add<GiftManager>();
        CharacterParent = World.Find("character");
        PetParent = SceneMan.Instance.GetCurrentSceneType() == SceneType.ParkScene ? World.Find("pet") : null;
        woodSceneObj = World.Find("world/env/ALPINE WOODLANDS");
        ghostSceneObj = World.Find("world/env/Scenes_Ghost");
        gameState = 0;
        if (World.Find("world") is { } world) mainUI?.SetGameInputs(world.Get<GameInputs>());
        playerCount = 0;
        foreach (var tree in World.FindAll<InteractiveTree>())
        {
            var index = ParseNumber(tree.Object.Name, TreePrefix, ")");
            if (index <= 0 || !interactiveTreeMap.TryAdd(index, tree)) continue;
            tree.treeID = index;
            AddIcon(tree.Object, Global.INTERACTIVE_ITEM_TREE);
        }
        foreach (var container in World.FindTagged(Global.TAG_CONTAINER))
        {
            var index = ParseNumber(container.Name, ContainerPrefix, "");
            if (index > 0 && containerMap.TryAdd(index, container)) AddIcon(container, Global.INTERACTIVE_ITEM_CONTAINER);
        }
        AddIcon(World.Find("PhoenixStatueFix"), Global.TAG_GiftFixedPos);
        AddIcon(World.Find("ParkNotice"), Global.TAG_Notice);
        AddIcon(World.Find("world/env/RomanticPark/Facilities/RomanticCamera"), Global.TAG_CarriagePhoto);
        AddIcon(World.Find("world/env/RomanticPark/Facilities/WishingTree"), Global.TAG_WishingTree);
        foreach (var marked in World.FindAll<IHasInteractiveTip>())
            foreach (var (thing, type) in marked.Tips) AddIcon(thing, type);
    }

    /// <summary>Returns the number in a name such as "container_3", or 0 if there is none.</summary>
    private static int ParseNumber(string name, string prefix, string suffix) =>
        name.StartsWith(prefix, StringComparison.Ordinal) && name.EndsWith(suffix, StringComparison.Ordinal)
        && int.TryParse(
            name.AsSpan(prefix.Length, name.Length - prefix.Length - suffix.Length), NumberStyles.None, CultureInfo.InvariantCulture,
            out var number)
            ? number
            : 0;

    /// <summary>Adds an icon to an object, if objects of this type can be clicked.</summary>
    private void AddIcon(SceneObject? thing, string itemType)
    {
        if (thing is not null && ClickHandlers.ContainsKey(itemType)) mainUI?.AddInteractiveTip(thing, itemType);
    }
}
