namespace Client;

/// <summary>
/// A flag that several objects can set at the same time. It stays set until each of them has cleared it or has been destroyed.
/// </summary>
public sealed class SharedFlag
{
    private readonly HashSet<object> holders = [];

    public bool IsSet => holders.Any(holder => holder is not Component { IsAlive: false });

    public void Set(object holder, bool isSet)
    {
        if (isSet) holders.Add(holder);
        else holders.Remove(holder);
    }

    public void Clear() => holders.Clear();
}
