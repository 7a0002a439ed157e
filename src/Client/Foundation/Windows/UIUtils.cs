namespace Client;

/// <summary>Helper methods to change parts of a window.</summary>
public static class UIUtils
{
    public static void SetActive(Component? element, bool active) => element?.Object.SmartSetActive(active);

    public static void SetButtonText(Component? button, string text) => SetChildText(button, text);

    public static void SetText(Component? element, string text) => SetChildText(element, text);

    public static void SetChildText(Component? element, string text)
    {
        if (element?.Object.GetBelow<Text>(inactiveToo: !element.Object.IsActiveInTree) is { } label) label.Value = text;
    }

    public static string GetButtonText(Component? button) => button?.Object.GetBelow<Text>()?.Value ?? "";

    /// <summary>Moves part of a window to a position in the world space of the user interface.</summary>
    public static void MoveToUiPosition(SceneObject part, Vector3 position)
    {
        if (part.Get<UIRect>() is not { Parent: { } parent } rect) return;
        var anchor = parent.Corner + parent.Actual * Vector2.Lerp(rect.At.Min, rect.At.Max, rect.ActualPivot);
        rect.Offset = parent.FromSurface(part.World.Ui.ToSurface(position)) - anchor;
    }

    /// <summary>Places part of a window where a point of the scene appears on the screen. Call this in every frame.</summary>
    public static void MoveToScenePoint(Component part, Camera camera, Vector3 point)
    {
        // Calculate the layout of a new part first. Otherwise, it would appear in the wrong place for one frame.
        part.Get<UIRect>()?.UpdateLayoutNow();
        var screen = camera.ToScreen(point);
        part.Transform.Position = part.World.Ui.ToWorld(new Vector2(screen.X, screen.Y));
    }

    public static void SetLocalPositionX(Transform node, float x) => node.LocalPosition = node.LocalPosition with { X = x };

    public static void SetLocalPositionY(Transform node, float y) => node.LocalPosition = node.LocalPosition with { Y = y };

    public static void SetLocalPositionZ(Transform node, float z) => node.LocalPosition = node.LocalPosition with { Z = z };

    public static void SetWidth(UIRect node, float width) => node.Size = node.Size with { X = width };

    public static void SetHeight(UIRect node, float height) => node.Size = node.Size with { Y = height };

    public static void SetAlpha(UIVisual graphic, float alpha) => graphic.Color = graphic.Color.WithAlpha(alpha);

    public static void ScrollRectFocusTo(ScrollView scrollRect, SceneObject target)
    {
        if (target.Get<UIRect>() is { } rect) scrollRect.ScrollTo(rect);
    }

    /// <summary>Shows a line of text. If the text is empty, the line takes up no space.</summary>
    internal static void ShowLine(Text? line, string? text)
    {
        if (line is null) return;
        line.Value = text ?? "";
        line.Object.IsActive = line.Value.Length > 0;
    }

    /// <summary>Shows a centred row of buttons, one for each label.</summary>
    /// <param name="texts">The buttons' labels, separated by "|".</param>
    internal static void ShowButtons(Button[] buttons, string texts, float spacing)
    {
        var captions = texts.Split('|');
        for (var i = 0; i < buttons.Length; i++)
        {
            var isUsed = i < captions.Length;
            buttons[i].Object.IsActive = isUsed;
            if (!isUsed) continue;
            // The Escape key clicks the last button.
            buttons[i].IsWayOut = i == captions.Length - 1;
            SetChildText(buttons[i], captions[i]);
            if (buttons[i].Get<UIRect>() is { } rect)
                rect.Offset = rect.Offset with { X = (1 - captions.Length) * spacing * 0.5f + i * spacing };
        }
    }
}
