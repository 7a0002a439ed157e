namespace Client;

/// <summary>
/// Something in the upper left corner of the screen. All that is there at a time stands below each other, whichever window
/// it belongs to: the player's card, who talks, the couple's bag, a game's way out.
/// </summary>
public sealed class CornerPlace : Component
{
    private const float Left = 36, Top = 32, Gap = 20;

    /// <summary>Lower ones stand higher.</summary>
    public int Order;

    protected override void OnEnable()
    {
        var all = All(World);
        all.Add(this);
        all.Sort((one, other) => one.Order.CompareTo(other.Order));
        Arrange(all);
    }

    protected override void OnDisable()
    {
        var all = All(World);
        all.Remove(this);
        Arrange(all);
    }

    private static List<CornerPlace> All(World world)
    {
        if (world.Services.Get<CornerPlace>() is List<CornerPlace> known) return known;
        var made = new List<CornerPlace>();
        world.Services.Set<CornerPlace>(made);
        return made;
    }

    private static void Arrange(List<CornerPlace> all)
    {
        var top = Top;
        foreach (var place in all)
        {
            var rect = place.Get<UIRect>()!;
            rect.Offset = new Vector2(Left, -top);
            top += rect.Size.Y + Gap;
        }
    }
}
