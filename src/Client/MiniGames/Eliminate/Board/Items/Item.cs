using System.Runtime.CompilerServices;
using Mellowfig.Scripts.Blocks;
using Mellowfig.Scripts.Core;
using Mellowfig.Scripts.Level;

namespace Mellowfig.Scripts.Items;

/// <summary>A piece on the match-three board. Pieces are reused, so they are reset each time they are enabled.</summary>
public abstract partial class Item : Component, IMarmaladeTargetable
{
    private const int NoColor = 0x10000;
    private const int AllColors = 11;
    private const int LastColor = 10;

    /// <summary>Whether the piece matches others of its colour.</summary>
    public bool Combinable = true;

    /// <summary>Whether the piece has a combined effect when it swaps places with a special piece.</summary>
    public bool CombinableWithBonus = true;

    /// <summary>Whether the piece is destroyed when a match is made beside it.</summary>
    public bool DestroyByNeighbour;
    public ItemsTypes currentType;

    /// <summary>Whether explosions can destroy the piece.</summary>
    public bool ActivateByExplosion = true;

    /// <summary>Whether the player may move the piece during a tutorial.</summary>
    public bool tutorialUsableItem;

    /// <summary>The part of the piece that is animated while the piece itself stays on its square.</summary>
    public SceneObject itemAnimTransform;

    private readonly List<SpriteInWorld> renderers = [];
    private double protectedUntil;
    private bool isComingIn;

    public Square? square { get; internal set; }

    public FieldBoard? field { get; internal set; }

    /// <summary>The special effect that this piece triggers when it's removed with its group.</summary>
    public ItemsTypes nextType { get; internal set; }

    /// <summary>ID of the group with which the piece is removed.</summary>
    public int CombineId { get; internal set; }

    /// <summary>The piece's colour. Pieces without a colour have a unique number instead, so that they never match.</summary>
    public int color => Combinable && colorable is { } known ? known.color : RuntimeHelpers.GetHashCode(this) | NoColor;

    /// <summary>The piece's colour as the server stores it: 11 for multicolour pieces, and -1 for other pieces without a colour.</summary>
    public int BoardColor => currentType == ItemsTypes.MULTICOLOR ? AllColors : color <= LastColor ? color : -1;

    [NotASetting]
    public SceneObject? GetMarmaladeTarget { get; set; }

    public SceneObject GetSceneObject => Object;

    public Item GetItem => this;

    internal Animator? anim { get; private set; }

    internal bool tutorialItem { get; set; }

    internal ItemForEditor? itemForEditor { get; set; }

    /// <summary>Whether the piece can't be destroyed yet because a match has just created it.</summary>
    internal bool dontDestroyForThisCombine
    {
        get => World.Time.Now < protectedUntil;
        set => protectedUntil = value ? World.Time.Now + ProtectionTime : 0;
    }

    /// <summary>Whether the piece is still entering the board. Until it lands, the part above the board is hidden.</summary>
    internal bool JustCreatedItem
    {
        get => isComingIn;
        set
        {
            isComingIn = value;
            var isClipped = value && square is { } place && Square.IsSameDirection(place.direction, Square.Down);
            foreach (var renderer in renderers) renderer.Ceiling = isClipped ? this.field!.Ceiling : float.PositiveInfinity;
        }
    }

    private protected static LevelManager Manager => LevelManager.Instance!;

    private IColorableComponent? colorable { get; set; }

    public Sprite? GetSprite() => GetSpriteRenderer()?.Sprite;

    public SpriteInWorld? GetSpriteRenderer() => renderers.Count > 0 ? renderers[0] : null;

    public Item? GetLeftItem() => square?.GetNeighborLeft()?.Item;

    public Item? GetTopItem() => square?.GetNeighborTop()?.Item;

    /// <summary>Gives the piece a colour from the server's random seed.</summary>
    public void GenColor()
    {
        colorable?.RandomizeColor();
        Manager.levelData?.SetItemTarget(this);
    }

    public void HideSprites(bool isHidden)
    {
        foreach (var renderer in renderers) renderer.Enabled = !isHidden;
    }

    /// <summary>Sets the drawing order of the piece's lowest sprite. The other sprites are drawn above it.</summary>
    public void SetOrder(int drawingOrder)
    {
        foreach (var renderer in renderers.OrderBy(renderer => renderer.Order).ToList()) renderer.Order = drawingOrder++;
    }

    /// <summary>Called after two pieces have swapped places, to trigger the effect of special pieces.</summary>
    public virtual void Check(Item item1, Item? item2) { }

    /// <summary>Destroys the piece. Special pieces also trigger their effect.</summary>
    public abstract void Destroy(Item item1, Item? item2);

    internal void OnColorChanged()
    {
        destroying = falling = destroyNext = tutorialItem = dragThis = false;
        previousSquare = null;
        switchDirection = default;
        fallingID = 0;
    }

    /// <summary>Resets the piece, because it may have been used before.</summary>
    protected virtual void InitItem()
    {
        HideSprites(false);
        OnColorChanged();
        destroyRoutineStarted = needFall = globalExplEffect = dontDestroyForThisCombine = false;
        GetMarmaladeTarget = null;
        nextType = ItemsTypes.NONE;
        CombineId = 0;
        ResetAnimTransform();
        anim?.ResetTriggers();
        anim?.Play("Rest");
    }

    /// <summary>Called when the piece has landed and can't fall any further.</summary>
    private protected virtual void OnStopFall() { }

    protected override void OnCreate()
    {
        anim = Get<Animator>();
        colorable = Get<IColorableComponent>();
        renderers.AddRange(Object.GetAllBelow<SpriteInWorld>(inactiveToo: true));
        Object.Name = $"item {currentType}";
    }

    protected override void OnEnable() => InitItem();

    private void ResetAnimTransform()
    {
        itemAnimTransform.Transform.LocalPosition = default;
        itemAnimTransform.Transform.LocalRotation = Quaternion.Identity;
        itemAnimTransform.Transform.LocalScale = Vector3.One;
    }
}
