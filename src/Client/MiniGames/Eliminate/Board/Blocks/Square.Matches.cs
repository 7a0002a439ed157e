using Mellowfig.Scripts.Items;

namespace Mellowfig.Scripts.Blocks;

/// <summary>Finds pieces of the same colour around a square on the match-three board.</summary>
public partial class Square
{
    /// <summary>
    /// Estimates how many neighbours have a given colour. All clients must use the same formula, or their boards would differ.
    /// </summary>
    public int GetMatchColorAround(int color)
    {
        var count = 0;
        if (HasColor(GetNeighborBottom())) count++;
        if (HasColor(GetNeighborBottom()?.GetNeighborBottom())) count++;
        if (HasColor(GetNeighborTop())) count = 1;
        if (HasColor(GetNeighborTop()?.GetNeighborTop())) count++;
        if (HasColor(GetNeighborRight())) count = 1;
        if (HasColor(GetNeighborRight()?.GetNeighborRight())) count++;
        if (HasColor(GetNeighborLeft())) count = 1;
        if (HasColor(GetNeighborLeft()?.GetNeighborLeft())) count++;
        return count;

        bool HasColor(Square? square) => (square?.item?.color ?? -1) == color;
    }

    /// <summary>Returns the adjacent pieces of the same colour in this square's row and column.</summary>
    /// <param name="matches">Minimum number of pieces. If there are fewer, the list is empty.</param>
    public List<Item> FindMatchesAround(int matches = 3, HashSet<Item>? countedSquares = null)
    {
        if (item is not { Combinable: true }) return [];
        var found = new List<Item>();
        FindMoreMatches(item.color, found, FindSeparating.ALL);
        countedSquares?.UnionWith(found);
        return found.Count < matches ? [] : found;
    }

    private void FindMoreMatches(int color, List<Item> foundPieces, FindSeparating directions)
    {
        if (item is not { destroying: false, falling: false, Combinable: true } piece
            || piece.currentType is ItemsTypes.MULTICOLOR or ItemsTypes.INGREDIENT)
            return;
        if (piece.color != color || foundPieces.Contains(piece) || Manager.onlyFalling && !piece.JustCreatedItem) return;
        foundPieces.Add(piece);
        if (directions is FindSeparating.VERTICAL or FindSeparating.ALL)
        {
            GetNeighborTop()?.FindMoreMatches(color, foundPieces, FindSeparating.VERTICAL);
            GetNeighborBottom()?.FindMoreMatches(color, foundPieces, FindSeparating.VERTICAL);
        }
        if (directions is FindSeparating.HORIZONTAL or FindSeparating.ALL)
        {
            GetNeighborLeft()?.FindMoreMatches(color, foundPieces, FindSeparating.HORIZONTAL);
            GetNeighborRight()?.FindMoreMatches(color, foundPieces, FindSeparating.HORIZONTAL);
        }
    }
}
