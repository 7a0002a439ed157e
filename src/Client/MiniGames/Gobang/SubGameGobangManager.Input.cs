using Phase = DefProto.Gobang.Types.Phase;

namespace Client;

/// <summary>Lets the player place pieces on the gobang board.</summary>
public sealed partial class SubGameGobangManager
{
    private const float RayLength = 100;
    private const int None = -1;
    private const int Last = 14;

    /// <summary>The lines that mark the row and the column under the player's finger.</summary>
    public SceneObject? _LineXObj;
    public SceneObject? _LineYObj;

    /// <summary>
    /// Seconds for which the board ignores presses after a round starts. The player may still be pressing the start button.
    /// </summary>
    private const float StartDelay = 1;

    private double runningSince = double.PositiveInfinity;
    private int _GridX = None;
    private int _GridY = None;

    /// <summary>Returns whether the player may place a piece now. If not, hides the lines under their finger.</summary>
    public bool IsCanDetect()
    {
        if (_SubGameGobang is { AwaitsPlayer: true }) return true;
        HideLinesUnderFinger();
        _GridX = _GridY = None;
        return false;
    }

    public void DetectRayCast()
    {
        if (_SubGameGobang is not { GobangInfo.Phase: Phase.Running }) runningSince = double.PositiveInfinity;
        else runningSince = Math.Min(runningSince, World.Time.RealNow);
        if (World.Time.RealNow < runningSince + StartDelay) return;
        // Ignore presses that began on a button in front of the board.
        if (World.Input.Touches is not [{ BeganOverUi: false } touch, ..] || !IsCanDetect()) return;
        var gridPoint = FindGridPoint(touch.Position);
        if (touch.Phase == TouchPhase.Ended)
        {
            if (gridPoint is var (x, y) && (x, y) == (_GridX, _GridY) && !IsOccupation(x, y)) GameService.Instance.CSGobangPutPiece(x, y);
            HideLinesUnderFinger();
        }
        else if (gridPoint is var (column, row))
        {
            (_GridX, _GridY) = (column, row);
            ShowLineAt(_LineXObj, new Vector3(_ChessboardCellSize * (row - Middle), 0, 0));
            ShowLineAt(_LineYObj, new Vector3(0, 0, _ChessboardCellSize * (Middle - column)));
        }
        else
        {
            HideLinesUnderFinger();
        }
    }

    private static void ShowLineAt(SceneObject? line, Vector3 position)
    {
        if (line is null) return;
        line.IsActive = true;
        line.Transform.LocalPosition = position with { Y = line.Transform.LocalPosition.Y };
    }

    /// <summary>Returns the column and row under a point on the screen, or null if the point is outside the grid.</summary>
    private (int X, int Y)? FindGridPoint(Vector2 screenPosition)
    {
        if (World.Visuals.MainCamera is not { } camera) return null;
        var (origin, direction) = camera.GetRayThrough(screenPosition);
        if (!World.Physics.Raycast(origin, direction, out var hit, RayLength, Layer.GetOrCreate("Chessboard"))) return null;
        var position = Grid.ToLocal(hit.Point);
        var (x, y) = (GetGridIndex(position.X), GetGridIndex(position.Z));
        return x is >= 0 and <= Last && y is >= 0 and <= Last ? (x, y) : null;
    }

    private int GetGridIndex(float coordinate) => (int)MathF.Round(coordinate / _ChessboardCellSize) + Middle;

    private void HideLinesUnderFinger()
    {
        _LineXObj?.IsActive = false;
        _LineYObj?.IsActive = false;
    }
}
