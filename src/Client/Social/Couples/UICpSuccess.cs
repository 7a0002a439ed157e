namespace Client;

/// <summary>Tells two that they are a couple now.</summary>
public sealed class UICpSuccess : UIPopWindow
{
    public sealed record Item(string Name, int Avatar, string Swear);

    public sealed record Arg(List<Item> Items, long InviterUid, long Price);
}
