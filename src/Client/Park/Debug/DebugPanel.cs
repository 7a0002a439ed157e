namespace Client;

/// <summary>Buttons for those who build the game; a box of them opens and closes.</summary>
public sealed class DebugPanel : Component
{
    public SceneObject ndDebugsObj;
    public RowList list;
    public Text readings;

    /// <summary>Fills the box with a button for each action.</summary>
    public void Show(IReadOnlyList<(string Text, Action Action)> actions) => list.Show(actions.Count, (row, index) =>
    {
        row.Get<Button>()!.Click.RemoveAll();
        row.Get<Button>()!.Click.Add(actions[index].Action);
        row.Find("label")!.Get<Text>()!.Value = actions[index].Text;
    });

    public void OnClickSwitch() => ndDebugsObj.IsActive = !ndDebugsObj.IsActive;
}
