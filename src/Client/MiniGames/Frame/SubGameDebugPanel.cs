/*
 * Switches between two states: the open panel and the floating button that reopens it. Show is the
 * one place that changes state, so exactly one of the two is activated, and the panel starts
 * closed. Games add their buttons as copies of a template.
 */
namespace Client;

/// <summary>A panel with buttons for the developers of a mini-game. A floating button opens it.</summary>
public sealed class SubGameDebugPanel : Component
{
    private const float HandleHeight = 36;
    private const float MinHeight = 200;

    public AlphaGroup logWindowFadeGroup;
    public SubGameDebugButton popupManager;
    public UIRect canvasTR;
    public UIRect logWindowTR;
    public Button ButtonTemplate;

    public SceneObject ButtonContainer;

    [NotASetting]
    public bool IsLogWindowVisible { get; private set; } = true;

    public Button AddButton(string buttonText, Action? onClicked)
    {
        // OnStart deactivates the template, so each copy has to be activated.
        var made = ButtonTemplate.Object.CopyTo(ButtonContainer);
        made.IsActive = true;
        var button = made.Get<Button>()!;
        made.GetBelow<Text>()?.Value = buttonText;
        button.Click.Add(() => onClicked?.Invoke());
        return button;
    }

    public void ShowLogWindow() => Show(true);

    public void HideLogWindow() => Show(false);

    /// <summary>Moves the lower edge of the panel to the pointer.</summary>
    public void Resize(PointerEvent pointer)
    {
        var height = canvasTR.Height;
        // FromSurface measures from the centre, hence the added half height. With a height of 1000
        // and a pointer at Y 100, bottom is 100 + 500 - 36 = 564 and the panel becomes 436 high.
        // The clamp keeps it between MinHeight and the full height.
        var bottom = Math.Clamp(canvasTR.FromSurface(pointer.Position).Y + height / 2 - HandleHeight, 0, height - MinHeight);
        logWindowTR.Size = logWindowTR.Size with { Y = height - bottom };
    }

    protected override void OnStart()
    {
        ButtonTemplate.Object.IsActive = false;
        // Hiding the panel shows the floating button, which is placed by its container's size, so
        // the layout comes first.
        canvasTR.UpdateLayoutNow();
        HideLogWindow();
    }

    private void Show(bool isVisible)
    {
        IsLogWindowVisible = isVisible;
        logWindowFadeGroup.Object.IsActive = isVisible;
        if (isVisible) popupManager.Hide();
        else popupManager.Show();
    }
}
