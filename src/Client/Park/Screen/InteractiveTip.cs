namespace Client;

/// <summary>An icon above something that the player can use. It appears when the player is nearby.</summary>
public sealed class InteractiveTip : Component
{
    private const float DefaultDistance = 3;
    private const float Radius = 56;

    public Vector3 tipOffset = new(0, 1, 0);
    public Image imageIcon;

    private SceneObject targetObj;
    private string itemType = "";
    private bool isShowing;

    /// <summary>Whether the icon stays hidden, even when the player is nearby.</summary>
    [NotASetting]
    public bool IsBanned { get; private set; }

    private float Distance => itemType switch
    {
        Global.TAG_Fishing or Global.TAG_Boat or Global.TAG_Notice => 12,
        Global.TAG_PARKCHAIR or Global.TAG_GobangSlot or Global.TAG_GobangBoard or Global.TAG_EndChunkBell => 6,
        Global.TAG_WishingTree => 20,
        _ => DefaultDistance,
    };

    public void InitData(SceneObject target, string itemType, SceneObject parent)
    {
        targetObj = target;
        this.itemType = itemType;
        Object.SetParent(parent);
        Object.IsActive = false;
    }

    public void Ban(bool isBanned) => IsBanned = isBanned;

    /// <summary>Shows or hides the icon, and moves it beside other icons.</summary>
    /// <param name="iconPositions">The positions of the icons that are already visible. This icon adds its own.</param>
    public void UpdateStateAndPosition(List<Vector2> iconPositions)
    {
        var camera = World.Visuals.MainCamera;
        var show = NeedShow() && camera?.IsPointInFront(targetObj.Transform.Position + tipOffset) == true
            && !IsBetweenPlayerAndCamera(camera);
        if (show != isShowing)
        {
            isShowing = Object.IsActive = show;
            if (show) UpdateIcon();
        }
        if (!isShowing) return;
        var screen = camera!.ToScreen(targetObj.Transform.Position + tipOffset);
        var position = CornerPlace.FindVisiblePosition(World, new Vector2(screen.X, screen.Y), Radius);
        foreach (var other in iconPositions)
            if (position - other is var gap && gap.Length() < 2 * Radius)
                position.X = other.X + MathF.CopySign(MathF.Sqrt(4 * Radius * Radius - gap.Y * gap.Y), gap.X);
        iconPositions.Add(position);
        UIUtils.MoveToUiPosition(Object, World.Ui.ToWorld(position));
    }

    public bool NeedShow()
    {
        if (IsBanned || !targetObj.IsAlive() || !targetObj.IsActiveInTree || IsUnusableNow()) return false;
        return GameManager.Instance.selfPlayer is { IsInDuel: false } self
            && Vector3.Distance(self.Transform.Position, targetObj.Transform.Position) <= Distance;
    }

    public void OnClickInteractive()
    {
        if (GameManager.Instance.selfPlayer?.CheckSelfCanInteractable() != false) GameManager.Instance.HandleClick(itemType, targetObj);
    }

    /// <summary>Returns whether the object is between the player and the camera, where its icon would cover the player.</summary>
    private bool IsBetweenPlayerAndCamera(Camera camera)
    {
        var playerPosition = GameManager.Instance.selfPlayer!.Transform.Position;
        var toCamera = Maths.Normalize((camera.Transform.Position - playerPosition) with { Y = 0 });
        var toTarget = (targetObj.Transform.Position - playerPosition) with { Y = 0 };
        return Vector3.Dot(toTarget, toCamera) > 0.5f && Vector3.Cross(toTarget, toCamera).Length() < 0.8f;
    }

    /// <summary>Returns whether the player can't use the object because of what they are doing at the moment.</summary>
    private bool IsUnusableNow()
    {
        // Busy players can't use anything, but they can still look at a chessboard.
        if (GameManager.Instance.IsBusy && itemType != Global.TAG_GobangBoard) return true;
        var data = DataManager.Instance;
        var ride = ParkDataManager.Instance.CurrentFacilityState;
        return itemType switch
        {
            Global.INTERACTIVE_ITEM_CONTAINER =>
                data.activityState != ActivityState.Gaming
                    || data.activityRole != ActivityRole.Player
                    || (data.appleNum == 0 && data.bugNum == 0),
            Global.TAG_PopUpBucket => ride == DefProto.Facility.Types.Type.TpopUpBucket,
            Global.TAG_PARKCHAIR => ride == DefProto.Facility.Types.Type.Tbench,
            Global.TAG_Boat => GameManager.Instance.selfPlayer is { IsInBoat: true } || targetObj.Get<Boat>() is { IsBoating: true },
            Global.TAG_BasketballMachine => ride == DefProto.Facility.Types.Type.TbasketballMachine,
            Global.TAG_ParkCannon => GameManager.Instance.selfPlayer is { OwnFacility: DefProto.Facility.Types.Type.TmanCannon },
            Global.TAG_GobangSlot => ride == DefProto.Facility.Types.Type.Tchessboard,
            Global.TAG_GobangBoard => !CanLookAtBoard(),
            _ => false,
        };
    }

    /// <summary>Returns whether the player can open the view of this chessboard from above.</summary>
    private bool CanLookAtBoard() =>
        GameManager.Instance.selfPlayer is { IsInBoardView: false } self && targetObj.GetAbove<Gobang>() is { HasGifts: false } board
        && (self.PlayingGobang is { } own ? own == board : board is { WhitePlayer: not null, BlackPlayer: not null });

    private void UpdateIcon()
    {
        var data = DataManager.Instance;
        var icon = itemType switch
        {
            Global.INTERACTIVE_ITEM_TREE => "img_icon_active",
            Global.INTERACTIVE_ITEM_CONTAINER when data.appleNum > 0 => "img_act_apple",
            Global.INTERACTIVE_ITEM_CONTAINER when data.bugNum > 0 => "img_act_worm",
            _ => null,
        };
        if (icon is null) return;
        Util.LoadAndSetImageSprite(imageIcon, "UI/Common/Textures/" + icon);
        imageIcon.SetNativeSize();
    }
}
