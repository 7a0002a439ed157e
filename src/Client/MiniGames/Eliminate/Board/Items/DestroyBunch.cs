namespace Mellowfig.Scripts.Items;

/// <summary>A group of pieces that are removed from the board together.</summary>
public sealed record DestroyBunch(List<Item> items, Delays delays, Action? callback);
