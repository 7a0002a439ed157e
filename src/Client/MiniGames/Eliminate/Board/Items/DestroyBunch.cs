namespace Mellowfig.Scripts.Items;

/// <summary>Pieces that go together.</summary>
public sealed record DestroyBunch(List<Item> items, Delays delays, Action? callback);
