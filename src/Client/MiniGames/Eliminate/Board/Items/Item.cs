using System.Runtime.CompilerServices;
using Mellowfig.Scripts.Blocks;
using Mellowfig.Scripts.Core;
using Mellowfig.Scripts.Level;

namespace Mellowfig.Scripts.Items;

/// <summary>A piece on the board. Pieces are used again: each is made fresh when it is switched on.</summary>
public abstract partial class Item : Component, IMarmaladeTargetable
{
    private const int NoColor = 0x10000;
    private const int AllColors = 11;
    private const int LastColor = 10;

    /// <summary>Matches others of its colour.</summary>
    public bool Combinable = true;

    /// <summary>Does something with another piece of powers when they change places.</summary>
    public bool CombinableWithBonus = true;

    /// <summary>Goes when something beside it does.</summary>
    public bool DestroyByNeighbour;
    public ItemsTypes currentType;

    /// <summary>Bursts may take it.</summary>
    public bool ActivateByExplosion = true;

    /// <summary>May be moved while a tutorial shows how.</summary>
    public bool tutorialUsableItem;

    /// <summary>What moves and turns while the piece itself stays in its place.</summary>
    public SceneObject itemAnimTransform;

    private readonly List<SpriteInWorld> renderers = [];
    private double protectedUntil;
    private bool isComingIn;

    public Square? square { get; internal set; }

    public FieldBoard? field { get; internal set; }

    /// <summary>What its group has earned: it turns into that when it goes.</summary>
    public ItemsTypes nextType { get; internal set; }

    /// <summary>The group that it goes with.</summary>
    public int CombineId { get; internal set; }

    /// <summary>No two pieces without a colour are alike.</summary>
    public int color => Combinable && colorable is { } known ? known.color : RuntimeHelpers.GetHashCode(this) | NoColor;

    /// <summary>The colour as boards travel: 11 for a piece of all colours, -1 for what boards can't tell.</summary>
    public int BoardColor => currentType == ItemsTypes.MULTICOLOR ? AllColors : color <= LastColor ? color : -1;

    [NotASetting]
    public SceneObject? GetMarmaladeTarget { get; set; }

    public SceneObject GetSceneObject => Object;

    public Item GetItem => this;

    internal Animator? anim { get; private set; }

    internal bool tutorialItem { get; set; }

    internal ItemForEditor? itemForEditor { get; set; }

    /// <summary>It has just been made by this group, which must not take it.</summary>
    internal bool dontDestroyForThisCombine
    {
        get => World.Time.Now < protectedUntil;
        set => protectedUntil = value ? World.Time.Now + ProtectionTime : 0;
    }

    /// <summary>It comes in from outside: nothing of it is seen beyond the board's edge.</summary>
    internal bool JustCreatedItem
    {
        get => isComingIn;
        set
        {
            isComingIn = value;
            var isClipped = value && square is { } place && Square.IsSame(place.direction, Square.Down);
            foreach (var renderer in renderers) renderer.Ceiling = isClipped ? this.field!.Ceiling : float.PositiveInfinity;
        }
    }

    private protected static LevelManager Manager => LevelManager.Instance!;

    private IColorableComponent? colorable { get; set; }

    public Sprite? GetSprite() => GetSpriteRenderer()?.Sprite;

    public SpriteInWorld? GetSpriteRenderer() => renderers.Count > 0 ? renderers[0] : null;

    public Item? GetLeftItem() => square?.GetNeighborLeft()?.Item;

    public Item? GetTopItem() => square?.GetNeighborTop()?.Item;

    /// <summary>Gives the piece a colour from the server's seed.</summary>
    public void GenColor()
    {
        colorable?.RandomizeColor();
        Manager.levelData?.SetItemTarget(this);
    }

    public void HideSprites(bool hide)
    {
        foreach (var renderer in renderers) renderer.Enabled = !hide;
    }

    /// <summary>Draws the piece's pictures in this place of the order, one above the other.</summary>
    public void SetOrder(int order)
    {
        foreach (var renderer in renderers.OrderBy(renderer => renderer.Order).ToList()) renderer.Order = order++;
    }

    /// <summary>Two pieces have changed places, and this one was moved.</summary>
    public virtual void Check(Item item1, Item? item2) { }

    /// <summary>The kind's own way to go.</summary>
    public abstract void Destroy(Item item1, Item? item2);

    internal void OnColorChanged()
    {
        destroying = falling = destroyNext = tutorialItem = dragThis = false;
        previousSquare = null;
        switchDirection = default;
        fallingID = 0;
    }

    /// <summary>Makes the piece fresh.</summary>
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

    /// <summary>A fall has ended, and the piece stays.</summary>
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
