namespace Client;

/// <summary>Buttons for those who build the game; a box of them opens and closes.</summary>
public sealed class DebugPanel : Component
{
    public SceneObject ndDebugsObj;
    public RowList list;
    public Text readings;

    /// <summary>Fills the box with a button for each action.</summary>
    public void Show(IReadOnlyList<(string Text, Action Action)> actions) => list.Show(actions, (row, action) =>
    {
        row.Get<Button>()!.Click.RemoveAll();
        row.Get<Button>()!.Click.Add(action.Action);
        row.Find("label")!.Get<Text>()!.Value = action.Text;
    });

    public void OnClickSwitch() => ndDebugsObj.IsActive = !ndDebugsObj.IsActive;
}
