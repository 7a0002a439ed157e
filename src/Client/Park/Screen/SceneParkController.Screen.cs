/*
 * Opens the park's map and notice windows, and remembers the map until it reports its closing, so
 * that CloseMap can also close it from code.
 */
namespace Client;

/// <summary>The park's map.</summary>
public sealed partial class SceneParkController
{
    private UIParkMap? uiParkMap;

    public void OnClickMap() => UIManager.Instance.OpenPopWindow("UI/Park/Prefabs/map_view", window => uiParkMap = window as UIParkMap, this);

    public void OnMapClose() => uiParkMap = null;

    public void CloseMap()
    {
        if (uiParkMap.IsAlive()) uiParkMap.Close();
    }

    public void OnClickNotice(SceneObject board) => UIManager.Instance.OpenPopWindow("UI/Common/Prefabs/park_notice");
}
