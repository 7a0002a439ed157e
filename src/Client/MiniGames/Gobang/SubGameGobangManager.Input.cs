using Phase = DefProto.Gobang.Types.Phase;

namespace Client;

/// <summary>The player's finger on the board.</summary>
public sealed partial class SubGameGobangManager
{
    private const float RayLength = 100;
    private const int None = -1;
    private const int Last = 14;

    /// <summary>Show the row and the column under the finger.</summary>
    public SceneObject? _LineXObj;
    public SceneObject? _LineYObj;

    /// <summary>Whoever still presses the button that began the game means that, and no stone.</summary>
    private const float ArrivalTime = 1;

    private double runningSince = double.PositiveInfinity;
    private int _GridX = None;
    private int _GridY = None;

    /// <summary>The player may set a stone now.</summary>
    public bool IsCanDetect()
    {
        if (_SubGameGobang is { AwaitsPlayer: true }) return true;
        HideLines();
        _GridX = _GridY = None;
        return false;
    }

    public void DetectRayCast()
    {
        if (_SubGameGobang is not { GobangInfo.Phase: Phase.Running }) runningSince = double.PositiveInfinity;
        else runningSince = Math.Min(runningSince, World.Time.RealNow);
        if (World.Time.RealNow < runningSince + ArrivalTime) return;
        // A button over the board takes the press.
        if (World.Input.Touches is not [{ BeganOverUi: false } touch, ..] || !IsCanDetect()) return;
        var place = FindPlace(touch.Position);
        if (touch.Phase == TouchPhase.Ended)
        {
            if (place is var (x, y) && (x, y) == (_GridX, _GridY) && !IsOccupation(x, y)) GameService.Instance.CSGobangPutPiece(x, y);
            HideLines();
        }
        else if (place is var (column, row))
        {
            (_GridX, _GridY) = (column, row);
            ShowLine(_LineXObj, new Vector3(_ChessboardCellSize * (row - Middle), 0, 0));
            ShowLine(_LineYObj, new Vector3(0, 0, _ChessboardCellSize * (Middle - column)));
        }
        else
        {
            HideLines();
        }
    }

    private static void ShowLine(SceneObject? line, Vector3 place)
    {
        if (line is null) return;
        line.IsActive = true;
        line.Transform.LocalPosition = place with { Y = line.Transform.LocalPosition.Y };
    }

    /// <summary>The point of the grid under a place of the screen; none beside the board.</summary>
    private (int X, int Y)? FindPlace(Vector2 screen)
    {
        if (World.Visuals.Main is not { } camera) return null;
        var (origin, direction) = camera.RayThrough(screen);
        if (!World.Physics.Raycast(origin, direction, out var hit, RayLength, Layer.Named("Chessboard"))) return null;
        var place = Grid.ToLocal(hit.Point);
        var (x, y) = (Round(place.X), Round(place.Z));
        return x is >= 0 and <= Last && y is >= 0 and <= Last ? (x, y) : null;
    }

    private int Round(float place) => (int)MathF.Round(place / _ChessboardCellSize) + Middle;

    private void HideLines()
    {
        _LineXObj?.IsActive = false;
        _LineYObj?.IsActive = false;
    }
}
