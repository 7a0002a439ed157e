namespace Client;

/// <summary>A panel of buttons for developers. It can be opened and closed.</summary>
public sealed class DebugPanel : Component
{
    public SceneObject ndDebugsObj;
    public RowList list;
    public Text readings;

    public void Show(IReadOnlyList<(string Text, Action Action)> actions) => list.Show(actions, (row, action) =>
    {
        row.Get<Button>()!.Click.RemoveAll();
        row.Get<Button>()!.Click.Add(action.Action);
        row.Find("label")!.Get<Text>()!.Value = action.Text;
    });

    public void OnClickSwitch() => ndDebugsObj.IsActive = !ndDebugsObj.IsActive;
}
