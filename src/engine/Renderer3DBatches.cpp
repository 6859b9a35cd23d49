/*
 * Draws collected items with one draw call for each run of neighbours that share their state.
 * DrawSolid and DrawBlended sort the list, FindBatches cuts it into runs, UploadInstances copies
 * the instance data in the same order, and DrawBatch draws one run. Batches refer to items and
 * instances by position, so the list must keep its order from FindBatches to the last draw.
 */
#include <algorithm>
#include <tuple>

#include "engine/Renderer3D.h"

namespace Vorlane {

std::vector<Gpu::Field> Renderer3D::VertexLayout() {
    return {{0, 3, GL_FLOAT, offsetof(Vertex, place)},
            {1, 4, GL_BYTE, offsetof(Vertex, normal)},
            {2, 2, GL_FLOAT, offsetof(Vertex, uv)},
            {3, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, color)}};
}

bool Renderer3D::SolidOrder(const Item& a, const Item& b) {
    auto key = [](const Item& i) {
        // Distance comes last, so that items of one batch become neighbours with the nearest in
        // front. FindBatches takes that first distance as the batch's own.
        return std::tuple(i.shader, i.mesh ? i.mesh->id : 0, i.part, i.texture, i.twoSided, i.mirrored,
                          i.receivesShadows, i.distance);
    };
    return key(a) < key(b);
}

bool Renderer3D::SameBatch(const Item& a, const Item& b) {
    // Ribbons may differ in part, as UploadRibbons lays their indices end to end. Meshes may not,
    // because an instanced draw repeats a single range of indices.
    return a.mesh == b.mesh && (!a.mesh || a.part == b.part) && a.shader == b.shader && a.texture == b.texture &&
           a.blended == b.blended && a.twoSided == b.twoSided && a.mirrored == b.mirrored &&
           a.receivesShadows == b.receivesShadows;
}

void Renderer3D::FindBatches(const std::vector<Item>& items) {
    batches.clear();
    for (size_t i = 0; i < items.size(); ++i) {
        // Items of the kinds A A B A give three batches, with first and count {0, 2}, {2, 1} and
        // {3, 1}.
        if (i && SameBatch(items[i - 1], items[i]))
            ++batches.back().count;
        else
            batches.push_back({i, 1, items[i].distance});
    }
}

void Renderer3D::UploadInstances(const std::vector<Item>& items) {
    sortedInstances.clear();
    for (const Item& item : items) sortedInstances.push_back(instances[item.instance]);
    glBindBuffer(GL_ARRAY_BUFFER, instanceBuffer);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(sortedInstances.size() * sizeof(Instance)), sortedInstances.data(),
                 GL_STREAM_DRAW);
}

void Renderer3D::DrawSolid(std::vector<Item>& items, Gpu::Program* depthOnly) {
    if (items.empty()) return;
    std::sort(items.begin(), items.end(), SolidOrder);
    FindBatches(items);
    // Near things first, so that what they hide is never shaded.
    std::sort(batches.begin(), batches.end(), [](const Batch& a, const Batch& b) {
        // This moves batches but not items, so that first still leads to the right instances.
        return std::tie(a.distance, a.first) < std::tie(b.distance, b.first);
    });
    UploadInstances(items);
    glDepthMask(GL_TRUE);
    glDisable(GL_BLEND);
    for (const Batch& batch : batches) DrawBatch(items, batch, depthOnly);
}

void Renderer3D::DrawBlended(std::vector<Item>& items) {
    if (items.empty()) return;
    std::sort(items.begin(), items.end(), [](const Item& a, const Item& b) {
        // Within one order the farthest comes first, since blending needs what lies behind to be
        // there already. The instance settles ties.
        return std::tuple(a.order, -a.distance, a.instance) < std::tuple(b.order, -b.distance, b.instance);
    });
    FindBatches(items);
    UploadRibbons(items);
    UploadInstances(items);
    // Blended surfaces write no depth, so they cannot hide each other. DrawPatch turns writing on
    // again before glClear, which would otherwise leave the depth uncleared.
    glDepthMask(GL_FALSE);
    Gpu::BlendByAlpha();
    for (const Batch& batch : batches) DrawBatch(items, batch, nullptr);
}

/// Writes the ribbons' triangles in drawing order, so that neighbours are one run of indices.
void Renderer3D::UploadRibbons(std::vector<Item>& items) {
    if (ribbonIndices.empty()) return;
    ribbonOrder.clear();
    for (Item& item : items) {
        if (item.mesh) continue;
        // The old start must be read before part is replaced. If a ribbon of 12 indices is drawn
        // ahead of one of 6, their parts become 0 and 12. DrawPatch passes copies from ItemsIn, so
        // the items in blended still point into ribbonIndices for the next patch.
        const auto from = ribbonIndices.begin() + item.part;
        item.part = uint32_t(ribbonOrder.size());
        ribbonOrder.insert(ribbonOrder.end(), from, from + item.indexCount);
    }
    ribbons.Upload(ribbonVertices.data(), ribbonVertices.size(), ribbonOrder.data(), ribbonOrder.size(), true);
}

void Renderer3D::DrawBatch(const std::vector<Item>& items, const Batch& batch, Gpu::Program* depthOnly) {
    const Item& item = items[batch.first];
    if (!depthOnly && !BindItem(item)) return;
    if (item.twoSided || depthOnly)
        glDisable(GL_CULL_FACE);
    else
        glEnable(GL_CULL_FACE);
    glCullFace(item.mirrored ? GL_FRONT : GL_BACK);

    Gpu::Geometry& geometry = item.mesh ? item.mesh->geometry : ribbons;
    geometry.Bind();
    glBindBuffer(GL_ARRAY_BUFFER, instanceBuffer);
    for (GLuint i = 0; i < sizeof(Instance) / sizeof(Vec4); ++i) {
        // The draw call is given no first instance, so the pointers start at it: for batch.first =
        // 5 and i = 1 the offset is 5 * sizeof(Instance) + 16.
        const size_t offset = batch.first * sizeof(Instance) + i * sizeof(Vec4);
        const GLuint location = Instance::FirstLocation + i;
        glEnableVertexAttribArray(location);
        glVertexAttribPointer(location, 4, GL_FLOAT, GL_FALSE, sizeof(Instance), reinterpret_cast<void*>(offset));
        glVertexAttribDivisor(location, 1);
    }
    if (item.mesh) return geometry.Draw(item.part, item.indexCount, int(batch.count));
    // One draw from the first ribbon's part covers the whole run, using the first ribbon's
    // instance data.
    size_t indexCount = 0;
    for (size_t i = 0; i < batch.count; ++i) indexCount += items[batch.first + i].indexCount;
    geometry.Draw(item.part, indexCount);
}

bool Renderer3D::BindItem(const Item& item) {
    Gpu::Program& program = item.shader->program;
    if (!program.Use()) return false;
    // A program keeps its uniforms, so the values common to all items are set once. While it stays
    // in this list, later changes to eye, light or grade do not reach it.
    if (std::find(preparedPrograms.begin(), preparedPrograms.end(), &program) == preparedPrograms.end()) {
        preparedPrograms.push_back(&program);
        program.Set("camera", eye.camera);
        program.Set("exposure", grade.exposure);
        program.Set("grade", Vec2(grade.saturation, grade.brightness));
        program.Set("eye", eye.place);
        program.Set("toSun", light.toSun);
        program.Set("sunColor", light.sun);
        program.Set("skyColor", light.sky);
        program.Set("groundColor", light.ground);
        program.Set("levelLight", light.OnGround());
        program.Set("shadowPlace", light.place);
        program.Set("picture", 0);
        program.Set("shadowMap", 1);
        program.Set("softShadows", 2);
    }
    const float share = item.receivesShadows ? light.shadowStrength : 0;
    program.Set("shadowShare", share);
    // If SunOnGround gives 0.6, OnGround 1.2 and share is 0.5, shaded becomes 0.25.
    program.Set("shaded", light.SunOnGround() * share / light.OnGround());
    glActiveTexture(GL_TEXTURE2);
    glBindTexture(GL_TEXTURE_2D, softShadows);
    glActiveTexture(GL_TEXTURE1);
    glBindTexture(GL_TEXTURE_2D, shadowMap);
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, item.texture);
    return true;
}

}  // namespace Vorlane
