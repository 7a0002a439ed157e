using SkiaSharp;

namespace Client;

/// <summary>The cover of a cell on a scratch ticket. Players scratch it away.</summary>
public sealed class EraseMask : Component
{
    /// <summary>The radius of the spot that each touch scratches away, in UI units.</summary>
    public int brushSize = 30;

    /// <summary>The percentage of the cover that must be scratched away before the rest disappears.</summary>
    public int rate = 100;

    private readonly HashSet<(int X, int Y)> DrawPoints = [];
    private SKBitmap? MyTex;
    private int maxColor;
    private int startColor;
    private bool isChanged;

    [NotASetting]
    public bool isEnable { get; private set; } = true;

    /// <summary>Called with each new point that the player has scratched.</summary>
    [NotASetting]
    public Action<int, int>? DrawPointCb { get; set; }

    [NotASetting]
    public Action? CompleteCb { get; set; }

    /// <summary>The percentage of the cover that has been scratched away.</summary>
    public double fate { get; private set; }

    private UIRect Rect => Get<UIRect>()!;

    public void Init(bool isUncovered) => Object.IsActive = isEnable = !isUncovered;

    /// <summary>Scratches the cover at a point on the screen.</summary>
    public void CheckPoint(Vector2 screenPoint)
    {
        var point = Rect.FromSurface(screenPoint);
        var (x, y) = ((int)MathF.Round(point.X), (int)MathF.Round(point.Y));
        if (CheckDrawPoint(x, y)) DrawPointCb?.Invoke(x, y);
    }

    /// <summary>Scratches the cover at a point that another player has scratched.</summary>
    public void DrawByPoint(int x, int y)
    {
        if (isEnable) CheckDrawPoint(x, y);
    }

    protected override void OnAfterFrame()
    {
        if (!isChanged) return;
        isChanged = false;
        Get<Image>()!.Sprite = new Sprite(SKImage.FromBitmap(MyTex));
    }

    protected override void OnDestroy() => MyTex?.Dispose();

    private bool CheckDrawPoint(int x, int y)
    {
        var half = Rect.Actual / 2;
        if (MathF.Abs(x) > half.X || MathF.Abs(y) > half.Y || !DrawPoints.Add((x, y))) return false;
        DrawBrush(MyTex ??= CopyCover(), x, y);
        return true;
    }

    private SKBitmap CopyCover()
    {
        var copy = SKBitmap.FromImage(Get<Image>()!.Sprite!.Image);
        maxColor = copy.Width * copy.Height;
        return copy;
    }

    private void DrawBrush(SKBitmap cover, int x, int y)
    {
        var scale = new Vector2(cover.Width, cover.Height) / Rect.Actual;
        var radius = brushSize * scale;
        var (middleX, middleY) = (cover.Width / 2 + x * scale.X, cover.Height / 2 - y * scale.Y);
        for (var i = Math.Max((int)(middleX - radius.X), 0); i <= Math.Min(middleX + radius.X, cover.Width - 1); i++)
        {
            for (var j = Math.Max((int)(middleY - radius.Y), 0); j <= Math.Min(middleY + radius.Y, cover.Height - 1); j++)
            {
                var (across, down) = ((i - middleX) / radius.X, (j - middleY) / radius.Y);
                if (across * across + down * down > 1 || cover.GetPixel(i, j).Alpha == 0) continue;
                cover.SetPixel(i, j, SKColors.Transparent);
                startColor++;
            }
        }
        isChanged = true;
        if (!isEnable) return;
        fate = Math.Round((float)startColor / maxColor * 100, 2);
        if (fate < rate) return;
        Object.IsActive = isEnable = false;
        CompleteCb?.Invoke();
    }
}
