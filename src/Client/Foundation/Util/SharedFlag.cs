namespace Client;

/// <summary>Something that several may need at once. It lasts until the last of them lets go of it, or is gone.</summary>
public sealed class SharedFlag
{
    private readonly HashSet<object> holders = [];

    public bool Any => holders.Any(holder => holder is not Component { IsAlive: false });

    public void Set(object holder, bool isHeld)
    {
        if (isHeld) holders.Add(holder);
        else holders.Remove(holder);
    }

    public void Clear() => holders.Clear();
}
